#include "QvBackend/Instrument/testing/InstrumentRig.h"

#include "support/Measure.h"
#include "support/Tones.h"

#include <cmath>

namespace test
{

namespace
{

constexpr int lowestKey = 30;
constexpr int highestKey = 60;
constexpr int listenedFrames = TestInstance::sampleRate / 10;

/// Returns the frequency of a voice at key 60. All frequencies are multiples of 10 Hz, so the samples can be looped
/// without a click. The distance between two voices is never a whole number of semitones. So tests can distinguish
/// them, even if they play different keys.
double getFrequency(int voice)
{
    constexpr std::array frequencies{5300.0, 2000.0, 2600.0, 3460.0, 4160.0, 6100.0};
    return frequencies[voice % frequencies.size()];
}

} // namespace

InstrumentRig::Instrument& InstrumentRig::addInstrument(int articulationCount, int micCount)
{
    auto& instrument = addUnarmedInstrument(articulationCount, micCount);
    instrument.engage();
    return instrument;
}

InstrumentRig::Instrument& InstrumentRig::addUnarmedInstrument(int articulationCount, int micCount)
{
    auto& instrument = *instance.model.addInstrument();
    instrument.midiChannel.set(1);
    for (int bus = 0; bus < micCount; ++bus)
    {
        const auto micPosition = instrument.addMicPosition();
        micPosition->id.set("mic" + std::to_string(bus));
        micPosition->outputBusIndex.set(bus);
    }
    for (int voice = 1; voice <= articulationCount; ++voice)
        fill(instrument, *instrument.addArticulation(), voice);
    if (const auto first = instrument.articulations.at(0))
        first->active.set(true);
    return instrument;
}

Sampler::QvPolyMapPresetModel& InstrumentRig::addPreset(Instrument& instrument, std::initializer_list<int> voices)
{
    auto& preset = *instrument.addPolyMapPreset();
    preset.polyMapTrackingType.set(Sampler::QvPolyMapTrackingType::VELOCITY);
    for (const int voice : voices)
        fill(instrument, *preset.addArticulation(), voice);
    // The articulations must be active while updatePolyMap() divides the velocities among them.
    for (const auto& member : preset.articulations.snapshot())
        member->setActiveNoNotification(true);
    preset.updatePolyMap(true);
    for (const auto& member : preset.articulations.snapshot())
        member->setActiveNoNotification(false);
    instrument.engage();
    return preset;
}

void InstrumentRig::makeLegato(Instrument& instrument, Articulation& articulation)
{
    constexpr int zoneType = 1;
    instrument.ensurePatchesAreUndeployed();
    for (const auto& micPosition : instrument.micPositions.snapshot())
        articulation.defineZoneFeatureFilePath(micPosition->id.get(), zoneType, writePatch(transitionVoice));

    auto& options = articulation.legatoOptions;
    const auto feature = options.addLegatoZoneTypeFeature();
    feature->id.set(zoneType);
    feature->hold.set(250.0f);
    feature->decay.set(50.0f);
    options.addLegatoZone()->zoneTypeId.set(zoneType);
    options.legato.set(true);
    instrument.engage();
}

void InstrumentRig::pressAndRelease(int key)
{
    instance.noteOn(key);
    instance.noteOff(key);
}

void InstrumentRig::sendController(int controller, int value)
{
    instance.send(juce::MidiMessage::controllerEvent(1, controller, value));
}

Outputs InstrumentRig::listen()
{
    instance.render(listenedFrames);
    return instance.render(listenedFrames);
}

double InstrumentRig::getLevel(const Outputs& outputs, Note note, int bus)
{
    const double frequency = getFrequency(note.voice) * std::exp2((note.key - highestKey) / 12.0);
    return amplitudeAt(outputs[2 * bus], frequency, TestInstance::sampleRate);
}

bool InstrumentRig::soundsOnly(const Outputs& outputs, std::initializer_list<Note> notes, int bus)
{
    double power = 0.0;
    for (const Note note : notes)
    {
        const double level = getLevel(outputs, note, bus);
        if (level < 0.01)
            return false;
        power += level * level / 2;
    }
    return rms(outputs[2 * bus]) <= 1.05 * std::sqrt(power);
}

std::string InstrumentRig::writePatch(int voice)
{
    const auto name = std::to_string(voice);
    const auto path = folder / (name + ".sfz");
    if (!std::filesystem::exists(path))
    {
        writeWave(folder / (name + ".wav"),
                  sine({.frequency = getFrequency(voice), .seconds = 0.1, .sampleRate = TestInstance::sampleRate}));
        writeFile(path, "<group> loop_mode=loop_continuous loop_start=0 loop_end=4799\n"
                        "<region> lokey=30 hikey=60 pitch_keycenter=60 amp_veltrack=0 sample=" +
                            name + ".wav" + (voice == transitionVoice ? " last_note_interval=2\n" : "\n"));
    }
    return path;
}

void InstrumentRig::fill(Instrument& instrument, Articulation& articulation, int voice)
{
    articulation.id.set("voice" + std::to_string(voice));
    articulation.definedKeyRangeLow.set(lowestKey);
    articulation.definedKeyRangeHigh.set(highestKey);
    articulation.keyRangeLow.set(lowestKey);
    articulation.keyRangeHigh.set(highestKey);
    articulation.envelopeOptions.adhsrFilterRelease.set(10.0f);
    for (const auto& micPosition : instrument.micPositions.snapshot())
        instrument.definePatchFilePath(micPosition->id.get(), articulation.id.get(), writePatch(voice));
}

std::vector<int> getSwitchValues(const Sampler::QvInstrumentModel& instrument)
{
    std::vector<int> values;
    for (const auto& child : instrument.sharedSortList.snapshot())
        values.push_back(child->sortValue);
    return values;
}

std::vector<int> getActiveArticulations(const Sampler::QvInstrumentModel& instrument)
{
    std::vector<int> places;
    const auto articulations = instrument.articulations.snapshot();
    for (std::size_t place = 0; place < articulations.size(); ++place)
        if (articulations[place]->active.get())
            places.push_back(static_cast<int>(place));
    return places;
}

} // namespace test
