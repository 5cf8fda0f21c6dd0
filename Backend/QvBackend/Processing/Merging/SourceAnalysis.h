// A merge mixes several microphone positions of an instrument into a new position. Its first stage finds the SFZ files
// of these positions, and groups them by articulation.

#pragma once

#include "Backend/JSON/JSONNode.h"
#include "QvBackend/Processing/Merging/MergeRecords.h"

#include <span>

namespace Sampler
{
class QvMicPositionFile;
}

namespace Sampler::MicMerging
{

/// An SFZ file of a microphone position, as listed in the position's ".qvmf" document.
struct NamedPatch
{
    /// `node` is the part of the document that contains the name of the SFZ file, and `layerNodes` are the dynamic
    /// layers in this part. If you change a node, the document changes too.
    JSONNode node;
    std::vector<JSONNode> layerNodes;
    SourceArticulationInfoVariant info;
    /// The id with which the merge stores its results for this patch, such as the loudness of the layers. Usually, this
    /// is the patch's own id. If a nested patch (see PatchDeclaration) uses the same file as an earlier patch, the file
    /// isn't merged again. In this case, this is the id of the earlier patch.
    std::string keyId;
};

/// Throws an exception if the file is invalid or isn't in a ".qvmeta" archive.
std::shared_ptr<QvMicPositionFile> loadSource(const std::string& micPositionFilePath);

/// Returns the articulations first, then the legato features that all articulations share, and then the nested patches
/// (see PatchDeclaration).
std::vector<NamedPatch> collectArticulationData(const JSONNode& file, const std::string& micPositionFilePath);

/// Groups the SFZ files of all sources by articulation. The title and the layers of an articulation come from the first
/// source that has it. Nested patches are only used if `sources[0]` has them.
ArticulationSourceMap sortSourceInformationByArticulationId(std::span<const SourceInformation> sources);

ArticulationSourceMap createArticulationSourceMap(std::span<const MixSourceDescription> sources);

} // namespace Sampler::MicMerging
