// A view of some frames of the renderer's outputs.

#pragma once

#include <algorithm>
#include <array>
#include <span>

namespace Sampler
{

/// Sixteen stereo buses.
inline constexpr int outputChannelCount = 32;

/// It owns no samples and, unlike a juce::AudioBuffer that refers to 32 channels, never allocates.
class AudioSpan
{
public:
    /// Channels beyond `outputChannelCount` are left out.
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

    /// Fills as many channels and frames as both have.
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
