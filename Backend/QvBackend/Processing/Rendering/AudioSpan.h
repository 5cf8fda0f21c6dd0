// A view of a range of frames in a multichannel audio buffer.

#pragma once

#include <algorithm>
#include <array>
#include <span>

namespace Sampler
{

/// The player has sixteen stereo outputs.
inline constexpr int outputChannelCount = 32;

/// Doesn't own the samples, and never allocates memory. A juce::AudioBuffer would allocate memory to refer to 32
/// channels.
class AudioSpan
{
public:
    AudioSpan(float* const* channelPointers, int channelCount, int frameCount)
        : channels(std::min(channelCount, outputChannelCount)), frames(frameCount)
    {
        std::copy_n(channelPointers, channels, pointers.begin());
    }

    int getChannelCount() const { return channels; }
    int getFrameCount() const { return frames; }
    float* const* getPointers() const { return pointers.data(); }
    std::span<float> getChannel(int channel) const { return {pointers[channel], static_cast<std::size_t>(frames)}; }

    AudioSpan slice(int start, int count) const
    {
        AudioSpan part(pointers.data(), channels, count);
        for (int channel = 0; channel < channels; ++channel)
            part.pointers[channel] += start;
        return part;
    }

    /// Copies only the channels and frames that exist in both spans.
    void copyFrom(const AudioSpan& source) const
    {
        for (int channel = 0; channel < std::min(channels, source.channels); ++channel)
            std::copy_n(source.pointers[channel], std::min(frames, source.frames), pointers[channel]);
    }

    void clear() const
    {
        for (int channel = 0; channel < channels; ++channel)
            std::fill_n(pointers[channel], frames, 0.0f);
    }

private:
    std::array<float*, outputChannelCount> pointers{};
    int channels;
    int frames;
};

} // namespace Sampler
