// Finds the samples that an SFZ file uses, and the dynamic layer of each sample.

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"

namespace Sampler
{
class QvSFZFile;
}

namespace Sampler::MicMerging
{

/// Returns each sample of the SFZ file once, sorted by `prefix`, which is the file name without the title of the
/// microphone position. In the file, a dynamic layer is a velocity range ("lovel" and "hivel"), and a variation is a
/// range of controller 4 ("on_locc4" and "on_hicc4"). If several layers use the same sample, its `dynamicLayer` is the
/// lowest of them.
///
/// Throws an exception if the file doesn't have as many layers and variations as `key` declares. Each error message
/// ends with the path of the file.
std::vector<SampleCandidate> collectSampleCandidates(const QvSFZFile& file, const std::string& filePath,
                                                     const ArticulationInfoVariant& key);

} // namespace Sampler::MicMerging
