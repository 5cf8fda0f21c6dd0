#include "QvBackend/Sampler/Document/InstrumentWriter.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/Document/ArticulationSchema.h"
#include "QvBackend/Sampler/Document/InstrumentSchema.h"
#include "QvBackend/Sampler/Document/KeptElements.h"
#include "QvBackend/Sampler/Document/QvSamplerJSONPath.h"

namespace Sampler
{
namespace
{

using namespace QvSamplerJSONPath;
using SchemaRows::writeList;

/// The kept positions, but for those that have been loaded since.
std::vector<KeptElement> findStillMissing(const QvInstrumentModel& instrument, const MissingContent& missing)
{
    std::vector<KeptElement> positions;
    for (const auto& position : missing.micPositions)
        if (!instrument.tryGetMicPositionWithId(position.node.getValue(MIC_POSITON_NODE__ID_FIELD, "")))
            positions.push_back(position);
    return positions;
}

void writeMicPositions(const QvInstrumentModel& instrument, std::span<const KeptElement> kept, JSONNode& node)
{
    MergingArrayWriter array(node, INSTRUMENT_NODE__MIC_POSITIONS_ARRAY, kept);
    for (const auto& position : instrument.micPositions.snapshot())
    {
        const auto item = array.addItem();
        micPositionSchema.write(*position, *item);
        writeList(*item, MIC_POSITON_NODE__MIC_EFFECTS_ARRAY, instrument.micFXPositions, micEffectSchema);
        adaptiveLegatoSchema.write(position->adaptiveLegato, *item->addNode(MIC_POSITON_NODE__ADAPTIVE_LEGATO_NODE));
    }
    array.finish();
}

/// Where one kind of child lies in an instrument's node.
struct ChildKeys
{
    const char *array, *id, *enabled, *active;
};

constexpr ChildKeys articulationKeys{INSTRUMENT_NODE__ARTICULATIONS_ARRAY, ARTICULATION_NODE__ID_FIELD,
                                     ARTICULATION_NODE__ENABLED_FIELD, ARTICULATION_NODE__ACTIVE_FIELD};
constexpr ChildKeys presetKeys{INSTRUMENT_NODE__POLY_MAP_PRESETS_ARRAY, POLY_MAP_PRESET_NODE__ID_FIELD,
                               POLY_MAP_PRESET_NODE__ENABLED_FIELD, POLY_MAP_PRESET_NODE__ACTIVE_FIELD};

/// The n-th child of an id gets the flags of the n-th stored one. A child without one is off only for want of content.
void writeStoredFlags(const JSONNode& storedInstrument, const ChildKeys& keys, JSONNode& instrument)
{
    auto unused = storedInstrument.tryGetArrayItems(keys.array);
    const auto idOf = [&](const JSONNode& child) { return child.getValue(keys.id, ""); };
    for (auto& child : instrument.tryGetArrayItems(keys.array))
    {
        const auto stored = std::ranges::find(unused, idOf(child), idOf);
        child.setValue(keys.enabled, true);
        if (stored == unused.end())
            continue;
        child.setValue(keys.enabled, stored->getValue(keys.enabled, true));
        child.setValue(keys.active, stored->getValue(keys.active, false));
        unused.erase(stored);
    }
}

void passFlagsToMembers(const JSONNode& preset)
{
    for (auto& member : preset.getArrayItems(POLY_MAP_PRESET_NODE__ZONE_SETTINGS_ARRAY))
    {
        member.setValue(articulationKeys.enabled, preset.getValue<bool>(presetKeys.enabled));
        member.setValue(articulationKeys.active, preset.getValue<bool>(presetKeys.active));
    }
}

/// Children are switched off while there is nothing to play. Saved like that, they would stay off for good.
void undoDisabling(const JSONNode& storedInstrument, JSONNode& instrument)
{
    writeStoredFlags(storedInstrument, articulationKeys, instrument);
    writeStoredFlags(storedInstrument, presetKeys, instrument);
    for (const auto& preset : instrument.tryGetArrayItems(presetKeys.array))
        passFlagsToMembers(preset);
}

} // namespace

void writeInstrument(const QvInstrumentModel& instrument, const MissingContent* missing, JSONNode& node)
{
    instrumentSchema.write(instrument, node);
    writeMicPositions(instrument, missing ? findStillMissing(instrument, *missing) : std::vector<KeptElement>(), node);
    writeList(node, INSTRUMENT_NODE__ARTICULATIONS_ARRAY, instrument.articulations, articulationSchema);
    writeList(node, INSTRUMENT_NODE__POLY_MAP_PRESETS_ARRAY, instrument.polyMapPresets, polyMapPresetSchema);

    if (missing && missing->element && instrument.micPositions.empty())
    {
        // A remap has chosen for itself what is active in the instruments that it made.
        const bool isRemapped = missing->instanceId != instrument.instanceId;
        undoDisabling(isRemapped ? JSONNode() : missing->element->node, node);
    }
}

} // namespace Sampler
