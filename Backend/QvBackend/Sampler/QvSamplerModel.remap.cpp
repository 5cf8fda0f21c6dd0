// The part of QvSamplerModel that changes how the user selects articulations. To select them by MIDI channel, each
// articulation gets an instrument of its own. To select them with key switches or other switches, these instruments are
// joined again.

#include "QvBackend/Sampler/QvSamplerModel.h"

#include "Backend/Exceptions/FirstFailure.h"
#include "QvBackend/Articulation/ChildAccess.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Library/QvLibraryModel.h"

namespace Sampler
{

namespace
{

constexpr auto titleSeparator = " - ";
constexpr int splitChannelCount = 16;
constexpr int joinChannelCount = 15;

int getNextChannel(const QvSamplerModel& sampler, int channelCount)
{
    return 1 + static_cast<int>(sampler.instruments.size()) % channelCount;
}

void selectFirstChild(const QvInstrumentModel& instrument)
{
    if (const auto articulation = instrument.articulations.at(0))
        articulation->select();
    else if (const auto preset = instrument.polyMapPresets.at(0))
        preset->select();
}

void split(QvSamplerModel& sampler, const QvInstrumentModel& source)
{
    const auto splitOff = [&](const auto& child)
    {
        const auto instrument = sampler.addSuccessor(source, source.title.get() + titleSeparator + child->title.get(),
                                                     getNextChannel(sampler, splitChannelCount));
        instrument->addSuccessor(*child);
        selectFirstChild(*instrument);
    };
    std::ranges::for_each(source.articulations.snapshot(), splitOff);
    std::ranges::for_each(source.polyMapPresets.snapshot(), splitOff);
}

/// Returns the title without the articulation titles that split() has appended. If the title begins with the
/// instrument's title in the library, returns the latter. This is safer, because the original title may itself end with
/// the title of an articulation.
std::string getTitleBeforeSplit(const QvSamplerModel& sampler, const QvInstrumentModel& source)
{
    auto title = source.title.get();
    const auto listed = sampler.getLibraryModel().tryGetInstrumentWithId(source.id.get());
    if (listed && (title + titleSeparator).starts_with(listed->title.get() + titleSeparator))
        return listed->title.get();

    for (const auto& child : source.sharedSortList.snapshot())
        for (const auto ending = titleSeparator + getTitle(*child); title.ends_with(ending);)
            title.resize(title.size() - ending.size());
    return title;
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
        target = sampler.addSuccessor(source, getTitleBeforeSplit(sampler, source),
                                      getNextChannel(sampler, joinChannelCount));
        // When all children have been added, changeSwitchType() sets the final type and calculates their switch values.
        // It may skip the calculation if the type doesn't change, so begin with a type that is never the final one.
        target->switchType.set(QvArticulationSwitchType::MIDI_SWITCH);
    }
    for (const auto& child : source.sharedSortList.snapshot())
        target->addSuccessor(*child);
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
        // The new instruments have copied `mutedBySolo` from the old ones, but not `solo`. So update `mutedBySolo`.
        onInstrumentSoloChanged(nullptr);
    }

    // Deploy without the MIDI mutex, because this reads files. Unload the old instruments last. Otherwise samples that
    // the new instruments also use would be removed from memory and read again.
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
