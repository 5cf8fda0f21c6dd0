/*
 * Each source document becomes a flat list of patches with resolved paths and ids, and the lists
 * are then grouped into a map from articulation to source files. Order matters at both levels: a
 * nested patch can take over the id of an earlier patch in its document, and the first source
 * decides which nested patches are used.
 */
#include "QvBackend/Processing/Merging/SourceAnalysis.h"

#include "Backend/Strings/StringUtils.h"
#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"
#include "QvBackend/Files/MicPosition/QvPatchReferences.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Processing/Merging/MergePaths.h"

#include <algorithm>

namespace Sampler::MicMerging
{
namespace
{

using namespace QvMicPositionJSONPath;

constexpr auto notPackedError = "Only microphone positions that are packed in archives can be merged.";

std::string getText(const JSONNode& node, const char* key)
{
    return node.getValue<std::string>(key);
}

std::vector<JSONNode> findLayerNodes(const QvPatchReference& reference)
{
    // A feature holds its layers directly, while an articulation has them in an options node that
    // may be missing. Without this node, the patch has no layers.
    if (reference.isFeature)
        return reference.node.tryGetArrayItems(LEGATO_ZONE_TYPE_FEATURE_NODE__DYNAMIC_LAYERS_ARRAY);
    const auto options = reference.node.getNode(ARTICULAITON_NODE__DYNAMICS_OPTIONS_NODE);
    return options ? options->tryGetArrayItems(DYNAMICS_OPTIONS_NODE__DYNAMIC_LAYERS_ARRAY) : std::vector<JSONNode>();
}

/// Creates a NamedPatch for each SFZ file that a document refers to. Add the references in the order in which
/// findPatchReferences() returns them, because a patch can get the `keyId` of an earlier patch with the same file.
class PatchLister
{
public:
    // `document` is stored as a reference and must outlive the lister. The archive path is
    // normalized because locate() compares it with the archive path of each patch.
    PatchLister(const JSONNode& document, const std::string& path)
        : file(document), archive(getPathToQvmetaFile(path).lexically_normal())
    {
    }

    void add(const QvPatchReference& reference)
    {
        const auto layerNodes = findLayerNodes(reference);
        const auto declaration = declare(reference, layerNodes);
        const auto path = locate(reference);
        const auto* earlier = declaration.isNested ? findEarlier(path, layerNodes.size()) : nullptr;
        // `earlier` points into `patches` and may become invalid when the vector grows. The new
        // entry is built before push_back() starts, so it has its own copy of the id by then.
        patches.push_back({reference.node, layerNodes, describe(reference, declaration, path),
                           earlier != nullptr ? earlier->keyId : declaration.id});
    }

    std::vector<NamedPatch> patches;

private:
    PatchDeclaration declare(const QvPatchReference& reference, const std::vector<JSONNode>& layerNodes)
    {
        const bool isNested = reference.ids.size() > 1;
        PatchDeclaration declaration{.id = isNested ? makeNestedId(reference) : reference.ids.front(),
                                     .title = getText(reference.node, reference.isFeature
                                                                          ? LEGATO_ZONE_TYPE_FEATURE_NODE__TITLE_FIELD
                                                                          : ARTICULATION_NODE__TITLE_FIELD),
                                     .isNested = isNested};
        for (const auto& layer : layerNodes)
            declaration.dynamicLayers.push_back(
                {declaration.dynamicLayers.size(),
                 reference.isFeature ? "" : getText(layer, DYNAMIC_LAYER_NODE__TITLE_FIELD)});
        return declaration;
    }

    /// Joins the ids with a character that can't be part of an id. Also adds a number, because references with the same
    /// ids may lead to different files.
    std::string makeNestedId(const QvPatchReference& reference)
    {
        // The explicit length is needed because a null character would otherwise end the text at
        // length 0. With a separator, the ids "ab", "c" and "a", "bc" give different results.
        constexpr std::string_view joint("\0", 1);
        const auto id = StringUtils::concat(StringUtils::join(reference.ids, joint), joint,
                                            reference.isFeature ? "feature" : "zone");
        // The counter starts at 0 for a new id. If two zones both have the ids "p" and "z", their
        // results are equal up to "zone" and then end in 0 and 1.
        return StringUtils::concat(id, nestedIdUses[id]++);
    }

    std::string locate(const QvPatchReference& reference) const
    {
        const auto path = resolveContentPath(resolveContentPath(archive, getPatchFolder(file, reference)),
                                             getText(reference.node, ARTICULATION_NODE__FILENAME_FIELD));
        // A file name with enough ".." steps leads out of the archive, and a path can also lead
        // into another archive. Both give a different archive path and are refused.
        if (getPathToQvmetaFile(path) != archive)
            throw std::runtime_error(notPackedError);
        return path;
    }

    static SourceArticulationInfoVariant describe(const QvPatchReference& reference,
                                                  const PatchDeclaration& declaration, const std::string& path)
    {
        if (reference.isFeature)
            return SourceLegatoFeature{{declaration}, path};

        std::vector<Variation> variations;
        for (const auto& item : reference.node.tryGetArrayItems(ARTICULATION_NODE__VARIATIONS_ARRAY))
            variations.push_back(
                {getText(item, VARIATION_NODE__TITLE_FIELD), getText(item, VARIATION_NODE__FROM_VALUE_FIELD)});
        return SourceArticulationData{{declaration, variations}, path};
    }

    /// Finds an earlier patch that uses the same SFZ file as a new patch. Returns null if there is none. The merge
    /// calculates one list of loudness values for both patches, with a value for each dynamic layer. So if the new
    /// patch has dynamic layers, the earlier patch must have the same number of layers.
    const NamedPatch* findEarlier(const std::string& path, std::size_t layerCount) const
    {
        // The first match wins. A patch without layers accepts any earlier patch with the same
        // file, while a patch with 3 layers skips one with 2.
        const auto found = std::ranges::find_if(patches,
                                                [&](const NamedPatch& patch) {
                                                    return getArticulationFilePath(patch.info) == path &&
                                                           (layerCount == 0 || patch.layerNodes.size() == layerCount);
                                                });
        return found != patches.end() ? &*found : nullptr;
    }

    const JSONNode& file;
    const std::filesystem::path archive;
    std::map<std::string, int> nestedIdUses;
};

SourceInformation readSource(const MixSourceDescription& source, bool isFirst)
{
    const auto file = loadSource(source.micPositionFilePath);
    SourceInformation information{
        {getText(*file, ROOT_NODE__MIC_POSITION_ID_FIELD), getText(*file, ROOT_NODE__MIC_POSITION_TITLE_FIELD)},
        source.mixInformation};
    // In the first source, a patch that took over an earlier id is left out, because its file is
    // already listed. Later sources keep such patches: two patches may share a file there but have
    // separate files in the first source, and then both are needed.
    for (auto& patch : collectArticulationData(*file, source.micPositionFilePath))
        if (!isFirst || patch.keyId == getArticulationId(patch.info))
            information.articulations.push_back(std::move(patch.info));
    return information;
}

} // namespace

std::shared_ptr<QvMicPositionFile> loadSource(const std::string& micPositionFilePath)
{
    if (getPathToQvmetaFile(micPositionFilePath).empty())
        throw std::runtime_error(notPackedError);
    auto file = QvBackendFileManager::getInstance().loadMicPositionFile(micPositionFilePath);
    if (!file->isValid())
        throw std::runtime_error("Can't open " + micPositionFilePath + "\n" + file->getValidationReport());
    return file;
}

std::vector<NamedPatch> collectArticulationData(const JSONNode& file, const std::string& micPositionFilePath)
{
    PatchLister lister(file, micPositionFilePath);
    for (const auto& reference : findPatchReferences(file))
        lister.add(reference);
    // A member of a local object isn't moved automatically on return. The explicit move avoids
    // copying the list.
    return std::move(lister.patches);
}

ArticulationSourceMap sortSourceInformationByArticulationId(std::span<const SourceInformation> sources)
{
    ArticulationSourceMap map;
    for (const auto& source : sources)
        for (const auto& articulation : source.articulations)
        {
            const auto key = getArticulationInfo(articulation);
            const bool isNested = getDeclaration(key).isNested;
            // The addresses are compared to recognize the first source. It is processed first, so
            // its nested patches are already in the map when later sources are checked. The check
            // must come before map[key], which would add the articulation.
            if (isNested && &source != &sources.front() && !map.contains(key))
                continue;

            auto& list = map[key];
            // Two sources with the same position id are refused as soon as they share an
            // articulation that isn't nested. Their titles aren't compared.
            if (!isNested &&
                std::ranges::count(list, source.position.id, &ArticulationMixSourceInfo::micPositionId) > 0)
                throw std::runtime_error("Source mic position already present in this articulation!");
            // The entries follow the order of the sources. If the first source lacks an
            // articulation, a later source provides the first entry, which the sample matching
            // then uses as its reference.
            list.push_back({source.position.id, source.position.title, source.mixInformation,
                            getArticulationFilePath(articulation)});
        }
    return map;
}

ArticulationSourceMap createArticulationSourceMap(std::span<const MixSourceDescription> sources)
{
    std::vector<SourceInformation> information;
    for (const auto& source : sources)
        information.push_back(readSource(source, information.empty()));
    return sortSourceInformationByArticulationId(information);
}

} // namespace Sampler::MicMerging
