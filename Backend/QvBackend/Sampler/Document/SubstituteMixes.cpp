#include "QvBackend/Sampler/Document/SubstituteMixes.h"

#include "QvBackend/Files/QvSamplerJSONPath.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/Document/InstrumentSchema.h"
#include "QvBackend/Sampler/Document/KeptElements.h"

#include <juce_core/juce_core.h>

#include <map>
#include <ranges>

namespace Sampler
{
namespace
{

using namespace QvSamplerJSONPath;

/// The settings of all microphone positions in one mix. The keys of the map are the ids of the microphone positions.
using Mix = std::map<std::string, JSONNode>;

std::string getId(const JSONNode& position)
{
    return position.getValue(MIC_POSITON_NODE__ID_FIELD, "");
}

void addTo(std::vector<Mix>& mixes, const JSONNode& position)
{
    auto settings = position.tryGetArrayItems(MIC_POSITON_NODE__IN_PLACE_ARRAY);
    settings.insert(settings.begin(), position);
    mixes.resize(std::max(mixes.size(), settings.size()));
    for (std::size_t index = 0; index < settings.size(); ++index)
        mixes[index].emplace(getId(position), settings[index]);
}

/// Returns true if some positions are on in this mix, but none of them is available.
bool isMissing(const Mix& mix, const QvInstrumentModel& instrument)
{
    auto on = mix | std::views::filter([](const auto& each) { return isSwitchedOn(each.second); });
    const auto isThere = [&](const auto& each) { return instrument.tryGetMicPositionWithId(each.first) != nullptr; };
    return !on.empty() && std::ranges::none_of(on, isThere);
}

/// Returns the first mix that isn't missing, because this is the mix that the instrument plays. If all mixes are
/// missing, adds a new one.
Mix& findPlaying(std::vector<Mix>& mixes, const QvInstrumentModel& instrument)
{
    for (auto& mix : mixes)
        if (!isMissing(mix, instrument))
            return mix;
    return mixes.emplace_back();
}

/// Copies all settings except "mutedbysolo", which is calculated from the solos.
void copySettings(const JSONNode& source, JSONNode& target)
{
    for (const auto* key :
         {MIC_POSITON_NODE__ENABLED_FIELD, MIC_POSITON_NODE__VOLUME_FIELD, MIC_POSITON_NODE__BALANCE_FIELD,
          MIC_POSITON_NODE__MUTE_FIELD, MIC_POSITON_NODE__SOLO_FIELD, MIC_POSITON_NODE__OUTPUT_BUS_INDEX_FIELD})
        if (source.hasValue(key))
            target.setValue(key, source.getValue<std::string>(key));
}

void copySettings(const Mix& mix, const std::string& id, JSONNode& target)
{
    if (const auto found = mix.find(id); found != mix.end())
        return copySettings(found->second, target);
    // The position isn't part of this mix, so switch it off. Clear its solo too, because a solo silences the other
    // positions even if the soloed position is switched off.
    target.setValue(MIC_POSITON_NODE__ENABLED_FIELD, false);
    target.setValue(MIC_POSITON_NODE__SOLO_FIELD, false);
}

} // namespace

void restoreMix(const JSONNode& element, const QvInstrumentModel& instrument)
{
    std::vector<Mix> mixes;
    for (const auto& position : element.tryGetArrayItems(INSTRUMENT_NODE__MIC_POSITIONS_ARRAY))
        addTo(mixes, position);
    const auto& positions = instrument.micPositions;
    if (mixes.empty() || positions.empty())
        return;

    const auto& playing = findPlaying(mixes, instrument);
    for (const auto& position : positions.snapshot())
    {
        JSONNode node;
        micPositionSchema.write(*position, node);
        copySettings(playing, position->id.get(), node);
        micPositionSchema.read(node, *position);
    }
    if (!playing.empty())
        return;
    const auto tree =
        positions.find([](const auto& position) { return juce::String(position.id.get()).containsIgnoreCase("tree"); });
    (tree ? tree : positions.at(0))->enabled.set(true);
}

void writeMix(const MissingContent& missing, const QvInstrumentModel& instrument, JSONNode& element)
{
    std::vector<Mix> mixes;
    for (const auto& position : missing.micPositions)
        addTo(mixes, position.node);
    auto& playing = findPlaying(mixes, instrument);

    for (auto& position : element.tryGetArrayItems(INSTRUMENT_NODE__MIC_POSITIONS_ARRAY))
    {
        const auto id = getId(position);
        if (!instrument.tryGetMicPositionWithId(id))
            continue;
        JSONNode settings;
        copySettings(position, settings);
        playing.insert_or_assign(id, settings);

        copySettings(mixes.front(), id, position);
        for (const auto& mix : mixes | std::views::drop(1))
            copySettings(mix, id, *position.addArrayNode(MIC_POSITON_NODE__IN_PLACE_ARRAY)->addArrayItemNode());
    }
}

} // namespace Sampler
