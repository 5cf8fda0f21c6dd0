/*
 * Mixes the sources of one new sample in memory, then measures or encodes the result.
 * createMixedSample() reads each source block by block and adds it, with its gains, to one
 * interleaved stereo buffer. calculatePeakLevel() builds the same mix without scaling, while
 * encodeSample() takes a finished mix and splits it into separate channels again. The cancel flag
 * is checked between blocks, and a cancelled mix is dropped as a whole.
 */
#include "QvBackend/Processing/Merging/QvMicMergeProcessing.h"

#include "QvBackend/User/QvUserContextModel.h"

#include "QvSoundAudioFormat.h"
#include "SampleEncoding.h"

#include <boost/sort/spreadsort/float_sort.hpp>

#include <cmath>
#include <numeric>

namespace Sampler::MicMergeProcessing
{
namespace
{

constexpr std::size_t mixChannels = 2;
constexpr std::size_t blockFrames = 8192;
constexpr int compressionLevel = 8;

/// Adds a source to the mix. A mono source is added to both channels.
void mixSample(std::vector<float>& values, SampleReader& reader, std::array<float, 2> gains,
               const std::atomic<bool>& cancelled)
{
    const auto channels = reader.getChannels(), length = reader.getLength();
    values.reserve(mixChannels * length);

    std::vector<float> block;
    for (std::size_t start = 0; start < length && !cancelled; start += blockFrames)
    {
        // The last block may be shorter. 20000 frames are read as 8192, 8192 and 3616.
        const auto frames = std::min(blockFrames, length - start);
        block.resize(frames * channels);
        reader.read(block);

        // Enlarge the mix only for frames that have really been read. A damaged file may claim to have any length.
        values.resize(std::max(values.size(), mixChannels * (start + frames)));
        // Get this pointer only after the resize above, which may move the values to new memory.
        float* const out = values.data() + mixChannels * start;
        for (std::size_t frame = 0; frame < frames; ++frame)
        {
            out[mixChannels * frame] += gains[0] * block[channels * frame];
            // `channels - 1` selects the second value of a stereo frame, but the only value of a
            // mono frame.
            out[mixChannels * frame + 1] += gains[1] * block[channels * frame + channels - 1];
        }
    }
}

} // namespace

std::array<float, 2> calculateScaleFactors(MicMerging::MixInformation information)
{
    const auto [volume, balance] = information;
    // A positive balance lowers the left side, a negative one the right. With a volume of 0.8 and
    // a balance of 25, the result is 0.75 * 0.8 = 0.6 on the left and 0.8 on the right.
    const float lowered = (1.0f - std::abs(balance) / 100.0f) * volume;
    return {balance > 0.0f ? lowered : volume, balance < 0.0f ? lowered : volume};
}

Mix createMixedSample(const DecodingTables& tables, const MicMerging::SampleMixJob& job, float scale,
                      const std::atomic<bool>& cancelled)
{
    Mix mix;
    for (const auto& source : job.sources)
    {
        SampleReader reader(tables, source.samplePath);
        if (reader.getChannels() > mixChannels)
            continue;
        // The first source that adds frames fixes the sample rate. Nothing is resampled here, so a
        // source with another rate would play at the wrong speed.
        if (!mix.values.empty() && reader.getSampleRate() != mix.sampleRate)
            throw std::runtime_error("The microphone positions have different sample rates: " + source.samplePath);
        mix.sampleRate = reader.getSampleRate();

        const auto [left, right] = calculateScaleFactors(source.mixInformation);
        mixSample(mix.values, reader, {left * scale, right * scale}, cancelled);
        // mixSample() may have stopped in the middle of a source, so the partial mix must not be
        // returned.
        if (cancelled)
            return {};
    }
    return mix;
}

float calculatePeakLevel(const DecodingTables& tables, const MicMerging::SampleMixJob& job,
                         const std::atomic<bool>& cancelled)
{
    const auto mix = createMixedSample(tables, job, 1.0f, cancelled);
    float peak = 0.0f;
    for (const float value : mix.values)
        peak = std::max(peak, std::abs(value));
    return peak;
}

float calculateWeightedSquareSum(std::vector<float> values)
{
    for (float& value : values)
        value *= value;
    // Add the smallest values first. Otherwise they would be lost to rounding when they are added to a large sum.
    boost::sort::spreadsort::float_sort(values.begin(), values.end());
    // For the values 1 and -3, this is (1 + 9) / 2 = 5. The sum is a float too, which is why the
    // order of the additions matters.
    return std::accumulate(values.begin(), values.end(), 0.0f) / static_cast<float>(values.size());
}

std::string encodeSample(const Mix& mix)
{
    const auto frames = mix.values.size() / mixChannels;
    std::array<std::vector<float>, mixChannels> channels;
    for (std::size_t channel = 0; channel < mixChannels; ++channel)
    {
        channels[channel].resize(frames);
        // The right value of frame 3 comes from index 2 * 3 + 1 = 7.
        for (std::size_t frame = 0; frame < frames; ++frame)
            channels[channel][frame] = mix.values[mixChannels * frame + channel];
    }

    juce::StringPairArray metadata;
    metadata.set("blocksize", "4096");
    metadata.set("lengthInSamples", std::to_string(frames));
    const auto key =
        securefilesystem::crypto::keys::DecodeKey(QvUserContextModel::getInstance().getMergeMicPublicKey());
    return securefilesystem::encodeInMemory(QvSoundAudioFormat(key), channels, mix.sampleRate, compressionLevel,
                                            metadata);
}

} // namespace Sampler::MicMergeProcessing
