#include "QvBackend/Sampler/Loading/PatchFileDefiner.h"

#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/ApplyValue.h"
#include "QvBackend/Sampler/Loading/ArticulationDefinition.h"

#include "ArchivePath.h"

namespace Sampler
{
namespace
{

using namespace QvMicPositionJSONPath;
using DefinitionAction = std::function<void(QvArticulationModel&, const JSONNode&)>;

template <typename Predicate>
const JSONNode* findById(std::span<const JSONNode> nodes, const char* idKey, Predicate matches)
{
    const auto found =
        std::ranges::find_if(nodes, [&](const JSONNode& node) { return matches(node.getValue<std::string>(idKey)); });
    return found != nodes.end() ? &*found : nullptr;
}

/// Calls `action` for each member of the preset that has a definition in the mic-position file. The definition is the
/// item with the member's id in `presetNode` or, if there is none, in `articulationNodes`. `presetNode` may be null.
void forEachDefinedMember(const QvPolyMapPresetModel& preset, const JSONNode* presetNode,
                          std::span<const JSONNode> articulationNodes, const DefinitionAction& action)
{
    const auto zones =
        presetNode ? presetNode->getArrayItems(POLYMAPPRESET_NODE__POLYMAPZONESETTINGS_ARRAY) : std::vector<JSONNode>();
    for (const auto& member : preset.articulations.snapshot())
    {
        const auto* zone = findById(zones, ARTICULATION_NODE__ID_FIELD,
                                    [&](const std::string& zoneId) { return member->id.equals(zoneId); });
        if (const auto* node = zone ? zone : findArticulationDefinition(articulationNodes, member->id.get()))
            action(*member, *node);
    }
}

/// Calls `action` for each articulation and each preset member that the mic-position file defines, in the order in
/// which they are loaded from the library. The order matters if an articulation and a member have the same id. The
/// instrument stores only one SFZ file for each id, so the last call decides which file both of them play.
void forEachDefinedChild(const QvInstrumentModel& instrument, const QvMicPositionFile& file,
                         const DefinitionAction& action)
{
    const auto articulationNodes = file.getArrayItems(ROOT_NODE__ARTICULATIONS_ARRAY);
    const auto presetNodes = file.tryGetArrayItems(ROOT_NODE__POLYMAPPRESETS_ARRAY);
    const auto ids = listDefinedIds(articulationNodes, presetNodes);
    const auto placeOf = [&](const std::string& id) { return std::ranges::find(ids, id) - ids.begin(); };

    std::multimap<std::ptrdiff_t, std::function<void()>> steps;
    for (const auto& articulation : instrument.articulations.snapshot())
        if (const auto* node = findArticulationDefinition(articulationNodes, articulation->id.get()))
            steps.emplace(placeOf(articulation->id.get()),
                          [&action, articulation, node] { action(*articulation, *node); });
    for (const auto& preset : instrument.polyMapPresets.snapshot())
    {
        const auto* node = findPresetDefinition(presetNodes, preset->polyMapID.get());
        steps.emplace(placeOf(preset->polyMapID.get()),
                      [&, preset, node] { forEachDefinedMember(*preset, node, articulationNodes, action); });
    }
    for (const auto& [place, step] : steps)
        step();
}

void applyAlternativeRelease(QvArticulationModel& articulation, const JSONNode& node)
{
    auto& options = articulation.mainOptions;
    if (const auto optionsNode = node.getNode(ARTICULATION_NODE__MAIN_OPTIONS_NODE))
        applyValues(*optionsNode, {{MAIN_OPTIONS_NODE__HAS_ALTERNATIVE_RELEASE_FIELD, options.hasAlternativeRelease},
                                   {MAIN_OPTIONS_NODE__ALTERNATIVE_RELEASE_CC_FIELD, options.alternativeReleaseCC}});
}

} // namespace

const JSONNode* findArticulationDefinition(std::span<const JSONNode> nodes, const std::string& id)
{
    return findById(nodes, ARTICULATION_NODE__ID_FIELD,
                    [&](const std::string& nodeId) { return nodeId == id || nodeId + legatoVariantMarker == id; });
}

const JSONNode* findPresetDefinition(std::span<const JSONNode> nodes, const std::string& id)
{
    return findById(nodes, POLYMAPPRESET_NODE__ID_FIELD, [&](const std::string& nodeId) { return nodeId == id; });
}

std::vector<std::string> listDefinedIds(std::span<const JSONNode> articulationNodes,
                                        std::span<const JSONNode> presetNodes)
{
    std::vector<std::string> ids;
    for (const auto& node : articulationNodes)
    {
        const auto id = node.getValue<std::string>(ARTICULATION_NODE__ID_FIELD);
        if (hasLegatoVariant(node))
            ids.push_back(id + legatoVariantMarker);
        ids.push_back(id);
    }

    std::ptrdiff_t presetsBefore = 0;
    for (const auto& node : presetNodes)
    {
        const auto place = node.getValue(POLYMAPPRESET_NODE__INSERTAFTERARTICIDX_FIELD, -1) + presetsBefore++;
        ids.insert(place >= 0 && place < std::ssize(ids) ? ids.begin() + place : ids.end(),
                   node.getValue<std::string>(POLYMAPPRESET_NODE__ID_FIELD));
    }
    return ids;
}

PatchFileDefiner::PatchFileDefiner(QvInstrumentModel& target, std::string positionId,
                                   const QvMicPositionFile& positionFile)
    : instrument(target),
      micPositionId(std::move(positionId)),
      file(positionFile),
      patchesLocation(file.getValue(ROOT_NODE__PATCHES_LOCATION_FIELD, "Patches")),
      featuresLocation(file.getValue(ROOT_NODE__FEATURES_LOCATION_FIELD, "Features"))
{
}

void PatchFileDefiner::define(QvArticulationModel& articulation, const JSONNode& node) const
{
    const auto patchName = node.getValue<std::string>(ARTICULATION_NODE__FILENAME_FIELD);
    instrument.definePatchFilePath(micPositionId, articulation.id.get(), makePath(patchesLocation, patchName));

    const auto legato = node.getNode(ARTICULATION_NODE__LEGATO_OPTIONS_NODE);
    if (!legato)
        return;
    for (const auto& feature : legato->tryGetArrayItems(LEGATO_OPTIONS_NODE__LEGATO_ZONE_TYPE_FEATURES_ARRAY))
    {
        const int id = feature.getValue<int>(LEGATO_ZONE_TYPE_FEATURE_NODE__ID_FIELD);
        const auto name = feature.getValue<std::string>(LEGATO_ZONE_TYPE_FEATURE_NODE__FILENAME_FIELD);
        articulation.defineZoneFeatureFilePath(micPositionId, id, makePath(featuresLocation, name));
    }
}

void PatchFileDefiner::defineMembers(const QvPolyMapPresetModel& preset, const JSONNode& presetNode) const
{
    forEachDefinedMember(preset, &presetNode, file.getArrayItems(ROOT_NODE__ARTICULATIONS_ARRAY),
                         std::bind_front(&PatchFileDefiner::define, this));
}

void PatchFileDefiner::defineAll() const
{
    forEachDefinedChild(instrument, file, std::bind_front(&PatchFileDefiner::define, this));
}

std::string PatchFileDefiner::makePath(const std::string& folder, const std::string& name) const
{
    const auto path = QvBackendFileManager::getContentFilePath(file.getFilePath(), folder, name);
    // The SFZ files in a renamed archive refer to their samples by the archive's old name, which another archive may
    // have by now. With the path from makePathForEngine(), the engine finds the samples of the renamed archive.
    return file.isRenamed() ? securefilesystem::makePathForEngine(path) : path;
}

void applyAlternativeReleases(const QvMicPositionFile& file, const QvInstrumentModel& instrument)
{
    forEachDefinedChild(instrument, file, applyAlternativeRelease);
}

} // namespace Sampler
