// A ring of multichannel audio that remembers how long ago it last held anything audible.

#pragma once

#include "QvBackend/Processing/Rendering/AudioSpan.h"

#include <juce_audio_basics/juce_audio_basics.h>

#include <cstdint>

namespace Sampler
{

inline AudioSpan spanOf(juce::AudioBuffer<float>& buffer)
{
    return {buffer.getArrayOfWritePointers(), buffer.getNumChannels(), buffer.getNumSamples()};
}

/// It holds one frame less than its capacity. One thread at a time; only `setSize` allocates.
class AudioQueue
{
public:
    explicit AudioQueue(int capacity = 1) { setSize(capacity); }

    /// Leaves the queue empty, and as if it had been silent for ever.
    void setSize(int capacity);

    int getCapacity() const { return fifo.getTotalSize(); }
    int getNumReady() const { return fifo.getNumReady(); }
    int getFreeSpace() const { return fifo.getFreeSpace(); }

    /// These take as many frames as there is room for, or as there are.
    void write(const AudioSpan& source, bool containsAudio);
    void writeSilence(int frameCount);
    /// Answers how many it filled, and leaves the other frames alone.
    int read(const AudioSpan& destination);
    int discard(int frameCount);

    /// False once a whole queue and so many frames more have been taken out since the last audible write.
    bool containsAudioWithGracePeriod(std::int64_t graceFrames) const { return audioCountdown >= -graceFrames; }

private:
    juce::AbstractFifo fifo{1};
    juce::AudioBuffer<float> buffer;
    std::int64_t audioCountdown = 0;
};

} // namespace Sampler
