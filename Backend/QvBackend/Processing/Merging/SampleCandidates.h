// Finds the samples that an SFZ file uses, and the dynamic layer of each sample.

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"

namespace Sampler
{
class QvSFZFile;
}

namespace Sampler::MicMerging
{

/// Returns each sample of the SFZ file once, sorted by `SampleCandidate::prefix`. If several dynamic layers use the
/// same sample, its `dynamicLayer` is the lowest of them.
///
/// Throws an exception if the file doesn't have as many dynamic layers and variations as `key` declares. Each velocity
/// range ("lovel" and "hivel") counts as a layer, and each range of controller 4 ("on_locc4" and "on_hicc4") as a
/// variation. Each error message ends with the path of the file.
std::vector<SampleCandidate> collectSampleCandidates(const QvSFZFile& file, const std::string& filePath,
                                                     const ArticulationInfoVariant& key);

} // namespace Sampler::MicMerging
