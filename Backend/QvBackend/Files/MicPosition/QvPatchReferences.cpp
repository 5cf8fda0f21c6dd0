/*
 * Collects the references in two lists during one walk through the document, and then appends the
 * second list to the first. The ids are passed down by value, so each node extends its own copy
 * and siblings don't affect each other. The `isFeature` flag that is set on the way later selects
 * the folder in `getPatchFolder`.
 */
#include "QvBackend/Files/MicPosition/QvPatchReferences.h"

#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"

namespace Sampler
{
namespace
{

using namespace QvMicPositionJSONPath;
using Ids = std::vector<std::string>;
using References = std::vector<QvPatchReference>;

Ids appendId(Ids ids, const JSONNode& node, const char* key)
{
    ids.push_back(node.getValue<std::string>(key));
    return ids;
}

void addFeatures(References& references, const JSONNode& owner, const char* holderKey, const Ids& ownerIds)
{
    if (const auto holder = owner.getNode(holderKey))
        for (const auto& feature : holder->tryGetArrayItems(LEGATO_OPTIONS_NODE__LEGATO_ZONE_TYPE_FEATURES_ARRAY))
            references.push_back({feature, true, appendId(ownerIds, feature, LEGATO_ZONE_TYPE_FEATURE_NODE__ID_FIELD)});
}

} // namespace

References findPatchReferences(const JSONNode& root)
{
    References upper, lower;
    const auto addArticulation = [&](References& references, const JSONNode& node, const Ids& presetIds)
    {
        const auto ids = appendId(presetIds, node, ARTICULATION_NODE__ID_FIELD);
        references.push_back({node, false, ids});
        // Always goes to `lower`, even if the articulation itself is in `upper`. Otherwise, these
        // features would come before those of "adaptiveLegato".
        addFeatures(lower, node, ARTICULATION_NODE__LEGATO_OPTIONS_NODE, ids);
    };

    for (const auto& articulation : root.getArrayItems(ROOT_NODE__ARTICULATIONS_ARRAY))
        addArticulation(upper, articulation, {});
    addFeatures(upper, root, ROOT_NODE__ADAPTIVE_LEGATO_NODE, {});
    // For example, preset "p" with zone "a" and feature "f" results in the ids {p, a} and {p, a,
    // f}.
    for (const auto& preset : root.tryGetArrayItems(ROOT_NODE__POLYMAPPRESETS_ARRAY))
        for (const auto& zone : preset.tryGetArrayItems(POLYMAPPRESET_NODE__POLYMAPZONESETTINGS_ARRAY))
            addArticulation(lower, zone, appendId({}, preset, POLYMAPPRESET_NODE__ID_FIELD));

    for (const auto& reference : lower)
        upper.push_back(reference);
    return upper;
}

std::string getPatchFolder(const JSONNode& root, const QvPatchReference& reference)
{
    return reference.isFeature ? root.getValue(ROOT_NODE__FEATURES_LOCATION_FIELD, "Features")
                               : root.getValue(ROOT_NODE__PATCHES_LOCATION_FIELD, "Patches");
}

} // namespace Sampler
