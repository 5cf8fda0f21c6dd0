// Finds the samples that an SFZ file uses, and the dynamic layer of each sample.

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"

namespace Sampler
{
class QvSFZFile;
}

namespace Sampler::MicMerging
{

/// Returns the samples of all regions, sorted by prefix. If several layers use the same sample, only the lowest layer
/// is returned. A layer is a velocity range ("lovel" and "hivel"). A variation is a range of controller 4 ("on_locc4"
/// and "on_hicc4").
///
/// Throws an exception if the file doesn't have as many layers and variations as `key` declares. Each error message
/// ends with the path of the file.
std::vector<SampleCandidate> collectSampleCandidates(const QvSFZFile& file, const std::string& filePath,
                                                     const ArticulationInfoVariant& key);

} // namespace Sampler::MicMerging
