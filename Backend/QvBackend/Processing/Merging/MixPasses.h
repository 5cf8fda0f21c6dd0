// The two stages of a merge that mix all samples. The first stage finds the peak level, and the second stage writes the
// new sample archive (".qvarc"). Both report their progress on the calling thread, which is also the only thread that
// writes to the archive. If the second stage is stopped or fails, the caller has to delete the unfinished archive.

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"

#include <filesystem>

namespace Sampler
{
class ExtendedEngine;
}

namespace Sampler::MicMerging
{

/// Returns the largest absolute value of all mixes before they are scaled. Returns 0 if `progress` has stopped the
/// merge.
float calculatePeakLevel_parallel(ExtendedEngine* engine, const SampleMixQueue& queue,
                                  const ProgressCallback& progress);

/// Returns an empty result if `progress` has stopped the merge.
MixResult mixFilesToDestinationArchive_parallel(ExtendedEngine* engine, const SampleMixQueue& queue,
                                                const std::filesystem::path& archivePath, float scale,
                                                const ProgressCallback& progress);

// Like the two functions above, but on a single thread, and in the order of the queue.

float calculatePeakLevel(ExtendedEngine* engine, const SampleMixQueue& queue, const ProgressCallback& progress);
MixResult mixFilesToDestinationArchive(ExtendedEngine* engine, const SampleMixQueue& queue,
                                       const std::filesystem::path& archivePath, float scale,
                                       const ProgressCallback& progress);

} // namespace Sampler::MicMerging
