// Rebuilding the instrument list, to address articulations by MIDI channel or by switches.

#include "QvBackend/Sampler/QvSamplerModel.h"

#include "Backend/Exceptions/FirstFailure.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"

namespace Sampler
{

namespace
{

constexpr auto titleSeparator = " - ";
constexpr int splitChannelCount = 16;
constexpr int joinChannelCount = 15;

/// A listed instrument with the source's settings and microphone positions, and no children.
std::shared_ptr<QvInstrumentModel> addEmptyCopy(QvSamplerModel& sampler, const QvInstrumentModel& source,
                                                const std::string& title, int channelCount)
{
    const int channel = 1 + static_cast<int>(sampler.instruments.size()) % channelCount;
    auto copy = sampler.addInstrument();
    source.copyOnlySettingsTo(*copy);
    source.copyMicPositionsTo(*copy);
    for (const auto& micPosition : copy->micPositions.snapshot())
        sampler.onMicPositionCreated(micPosition);
    copy->title.set(title);
    copy->midiChannel.set(channel);
    return copy;
}

void split(QvSamplerModel& sampler, const QvInstrumentModel& source)
{
    const auto addInstrumentFor = [&](const auto& child) {
        return addEmptyCopy(sampler, source, source.title.get() + titleSeparator + child.title.get(),
                            splitChannelCount);
    };

    for (const auto& articulation : source.articulations.snapshot())
    {
        const auto copy = addInstrumentFor(*articulation)->addArticulation();
        articulation->copySettingsTo(*copy);
        copy->select();
    }
    for (const auto& preset : source.polyMapPresets.snapshot())
    {
        const auto copy = addInstrumentFor(*preset)->addPolyMapPreset();
        preset->copySettingsTo(*copy);
        copy->select();
    }
}

void join(QvSamplerModel& sampler, const QvInstrumentModel& source)
{
    auto target = sampler.instruments.find([&](const auto& each) { return each.id.equals(source.id.get()); });
    if (target)
    {
        source.copyFilemapTo(*target);
        source.addOriginsTo(*target);
    }
    else
    {
        const auto title = source.title.get();
        target = addEmptyCopy(sampler, source, title.substr(0, title.find(titleSeparator)), joinChannelCount);
    }

    for (const auto& articulation : source.articulations.snapshot())
    {
        const auto copy = target->addArticulation();
        const int freeSwitchValue = copy->mainOptions.switchValue.get();
        articulation->copySettingsTo(*copy);
        copy->mainOptions.switchValue.set(freeSwitchValue);
    }
    // A copied preset keeps its own switch value.
    for (const auto& preset : source.polyMapPresets.snapshot())
        preset->copySettingsTo(*target->addPolyMapPreset());
}

void selectFirstChild(const QvInstrumentModel& instrument)
{
    if (const auto articulation = instrument.articulations.at(0))
        articulation->select();
    else if (const auto preset = instrument.polyMapPresets.at(0))
        preset->select();
}

} // namespace

void QvSamplerModel::remap(const std::function<void(const Instruments&)>& rebuild)
{
    const auto sources = instruments.snapshot();
    remapping = true;
    const juce::ScopeGuard finish{[this]
                                  {
                                      remapping = false;
                                      updateLoadedIds();
                                  }};
    {
        const auto lock = getMidiMutex().lockUnlessHeld();
        for (const auto& source : sources)
            removeInstrument(source);
        rebuild(sources);
        // A copy takes over being muted by a solo, but not the solo.
        onInstrumentSoloChanged(nullptr);
    }

    // Deploying reads files, so MIDI goes on meanwhile. The sources go last, so that their samples stay in memory.
    FirstFailure failure;
    for (const auto& instrument : instruments.snapshot())
        failure.run([&] { instrument->engage(); });
    for (const auto& source : sources)
        source->disengage();
    failure.rethrow();
}

void QvSamplerModel::remapWithMidiChannels()
{
    remap(
        [this](const Instruments& sources)
        {
            for (const auto& source : sources)
                split(*this, *source);
            for (const auto& instrument : instruments.snapshot())
                instrument->switchType.set(QvArticulationSwitchType::MIDI_SWITCH);
        });
}

void QvSamplerModel::remapWithSwitches(QvArticulationSwitchType type)
{
    remap(
        [&](const Instruments& sources)
        {
            for (const auto& source : sources)
                join(*this, *source);
            for (const auto& instrument : instruments.snapshot())
            {
                instrument->changeSwitchType(type);
                selectFirstChild(*instrument);
            }
        });
}

} // namespace Sampler
