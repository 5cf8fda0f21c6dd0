// Finds the samples of one SFZ file, and the dynamic layer in which each of them plays.

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"

namespace Sampler
{
class QvSFZFile;
}

namespace Sampler::MicMerging
{

/// Every sample that a region names: sorted by prefix, one for each, in the lowest layer that plays it. A layer is a
/// range of "lovel" and "hivel", a variation one of "on_locc4" and "on_hicc4". Throws unless the file has as many of
/// both as `key` declares. An error ends with the file's path.
std::vector<SampleCandidate> collectSampleCandidates(const QvSFZFile& file, const std::string& filePath,
                                                     const ArticulationInfoVariant& key);

} // namespace Sampler::MicMerging
