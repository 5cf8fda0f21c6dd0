// Mixes, measures and encodes a new sample. The functions share no data, so several threads can call them at the same
// time.

#pragma once

#include "QvBackend/Processing/Merging/MergeRecords.h"
#include "QvBackend/Processing/Merging/SampleReader.h"

#include <array>
#include <atomic>

namespace Sampler::MicMergeProcessing
{

struct Mix
{
    /// Stereo frames with interleaved channels.
    std::vector<float> values;
    /// The sample rate of the sources.
    int sampleRate = 48000;
};

/// Returns the gains of the left and the right channel. Like the balance in the player's mixer, this lowers one side
/// and never raises the other.
std::array<float, 2> calculateScaleFactors(MicMerging::MixInformation information);

/// The mix is as long as the longest source. Sources with more than two channels are ignored. Returns an empty mix if
/// `cancelled` is set. Throws an exception if a source can't be read completely, or if the sources have different
/// sample rates.
Mix createMixedSample(const DecodingTables& tables, const MicMerging::SampleMixJob& job, float scale,
                      const std::atomic<bool>& cancelled);

/// Returns the largest absolute value in the mix that createMixedSample() creates with a `scale` of 1.
float calculatePeakLevel(const DecodingTables& tables, const MicMerging::SampleMixJob& job,
                         const std::atomic<bool>& cancelled);

/// Returns the mean of the squared values, not their sum as the name says. All values have the same weight. Returns NaN
/// if there are no values.
float calculateWeightedSquareSum(std::vector<float> values);

/// Encodes the mix as a ".qvsound" file, and returns the contents of this file.
std::string encodeSample(const Mix& mix);

} // namespace Sampler::MicMergeProcessing
