// Mixes, measures and encodes one new sample. Nothing is shared, so any number of threads may work side by side.

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"
#include "QvBackend/Processing/Merging/SampleReader.h"

#include <array>
#include <atomic>

namespace Sampler::MicMergeProcessing
{

struct Mix
{
    /// Interleaved stereo frames.
    std::vector<float> values;
    /// The sources'.
    int sampleRate = 48000;
};

/// The left and the right gain, as the player balances a position: one side is lowered, and the other never raised.
std::array<float, 2> calculateScaleFactors(MicMerging::MixInformation information);

/// As long as the longest source; those with more than two channels are skipped. Empty once `cancelled` is set. Throws
/// for a source that can't be read to its end, and for sources of different rates.
Mix createMixedSample(const DecodingTables& tables, const MicMerging::SampleMixJob& job, float scale,
                      const std::atomic<bool>& cancelled);

/// The largest magnitude in the unscaled mix.
float calculatePeakLevel(const DecodingTables& tables, const MicMerging::SampleMixJob& job,
                         const std::atomic<bool>& cancelled);

/// The mean of the squares; not a number without values.
float calculateWeightedSquareSum(std::vector<float> values);

/// The bytes of a ".qvsound" file.
std::string encodeSample(const Mix& mix);

} // namespace Sampler::MicMergeProcessing
