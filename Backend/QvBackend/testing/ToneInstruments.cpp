#include "QvBackend/testing/ToneInstruments.h"

#include "QvBackend/Sampler/QvSamplerModel.h"
#include "support/Tones.h"

namespace test
{

namespace
{

constexpr int lowestKey = 48;
constexpr int highestKey = 72;
constexpr auto micPositionId = "close";

} // namespace

std::shared_ptr<Sampler::QvInstrumentModel> ToneInstruments::addTo(Sampler::QvSamplerModel& model,
                                                                   const std::string& id,
                                                                   const std::vector<Child>& articulations,
                                                                   const std::vector<Child>& presets)
{
    const auto instrument = model.addInstrument();
    instrument->id.set(id);
    instrument->title.set(id);
    instrument->keyRangeLow.set(lowestKey);
    instrument->keyRangeHigh.set(highestKey);

    const auto micPosition = instrument->addMicPosition();
    micPosition->id.set(micPositionId);
    micPosition->title.set("Close");
    model.onMicPositionCreated(micPosition);

    for (const auto& child : articulations)
        fill(*instrument, *instrument->addArticulation(), child);
    for (const auto& child : presets)
    {
        const auto preset = instrument->addPolyMapPreset();
        preset->polyMapID.set(child.title);
        preset->title.set(child.title);
        fill(*instrument, *preset->addArticulation(), child);
    }
    instrument->engage();
    return instrument;
}

std::string ToneInstruments::getPatchPath(const std::string& id, const std::string& title) const
{
    return folder / (id + "_" + title + ".sfz");
}

void ToneInstruments::fill(Sampler::QvInstrumentModel& instrument, Sampler::QvArticulationModel& articulation,
                           const Child& child)
{
    const auto sample = std::to_string(std::lround(child.frequency)) + ".wav";
    if (!std::filesystem::exists(folder / sample))
        writeWave(folder / sample, sine({.frequency = child.frequency, .seconds = 0.1, .sampleRate = 48000}));

    const auto patchPath = getPatchPath(instrument.id.get(), child.title);
    writeFile(patchPath, "<group> loop_mode=loop_continuous loop_start=0 loop_end=4799\n"
                         "<region> lokey=48 hikey=72 pitch_keycenter=60 sample=" +
                             sample + "\n");
    instrument.definePatchFilePath(micPositionId, child.title, patchPath);

    articulation.id.set(child.title);
    articulation.title.set(child.title);
    articulation.definedKeyRangeLow.set(lowestKey);
    articulation.definedKeyRangeHigh.set(highestKey);
    articulation.keyRangeHigh.set(highestKey);
    articulation.keyRangeLow.set(lowestKey);
}

} // namespace test
