// The two passes over all samples: one finds the peak, the other writes the new ".qvarc". Progress is told, and the
// archive written, on the calling thread only. A stopped or failed pass leaves its file to the caller.

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"

#include <filesystem>

namespace Sampler
{
class ExtendedEngine;
}

namespace Sampler::MicMerging
{

/// The largest magnitude in all unscaled mixes; 0 when stopped.
float calculatePeakLevel_parallel(ExtendedEngine* engine, const SampleMixQueue& queue,
                                  const ProgressCallback& progress);

/// Empty when stopped.
MixResult mixFilesToDestinationArchive_parallel(ExtendedEngine* engine, const SampleMixQueue& queue,
                                                const std::filesystem::path& archivePath, float scale,
                                                const ProgressCallback& progress);

// The same on the calling thread, in the order of the queue.

float calculatePeakLevel(ExtendedEngine* engine, const SampleMixQueue& queue, const ProgressCallback& progress);
MixResult mixFilesToDestinationArchive(ExtendedEngine* engine, const SampleMixQueue& queue,
                                       const std::filesystem::path& archivePath, float scale,
                                       const ProgressCallback& progress);

} // namespace Sampler::MicMerging
