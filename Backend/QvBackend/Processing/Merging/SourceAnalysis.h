// The first stage of a merge: which SFZ files the sources have, and which of them belong together.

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

/// One "filename" of a source's document.
struct NamedPatch
{
    /// Views on the node that holds it, and on that node's dynamic layers.
    JSONNode node;
    std::vector<JSONNode> layerNodes;
    SourceArticulationInfoVariant info;
    /// The key under which its file is merged: its own id, or for a nested one that of an earlier one with that file.
    std::string keyId;
};

/// Throws for a file that isn't packed or isn't valid.
std::shared_ptr<QvMicPositionFile> loadSource(const std::string& micPositionFilePath);

/// The articulations, the root's legato features, and then the nested ones.
std::vector<NamedPatch> collectArticulationData(const JSONNode& file, const std::string& micPositionFilePath);

/// A key comes from the first source that has its id; a nested one from the very first source only.
ArticulationSourceMap sortSourceInformationByArticulationId(std::span<const SourceInformation> sources);

ArticulationSourceMap createArticulationSourceMap(std::span<const MixSourceDescription> sources);

} // namespace Sampler::MicMerging
