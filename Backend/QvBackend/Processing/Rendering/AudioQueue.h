// A ring buffer for multichannel audio. It remembers how long ago it last contained audible frames.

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

/// Not thread-safe. Only setSize() allocates memory. The queue can hold one frame less than its capacity.
class AudioQueue
{
public:
    explicit AudioQueue(int capacity = 1) { setSize(capacity); }

    /// Empties the queue. containsAudioWithGracePeriod() then returns false until audible frames are written.
    void setSize(int capacity);

    int getCapacity() const { return fifo.getTotalSize(); }
    int getNumReady() const { return fifo.getNumReady(); }
    int getFreeSpace() const { return fifo.getFreeSpace(); }

    /// If there isn't enough room in the queue, write() and writeSilence() write fewer frames. If there aren't enough
    /// frames, read() and discard() take fewer frames.
    void write(const AudioSpan& source, bool containsAudio);
    void writeSilence(int frameCount);
    /// Returns the number of frames that were read. The rest of `destination` stays unchanged.
    int read(const AudioSpan& destination);
    int discard(int frameCount);

    /// Returns true until all audible frames have left the queue, and `graceFrames` more frames after them.
    bool containsAudioWithGracePeriod(std::int64_t graceFrames) const { return audioCountdown >= -graceFrames; }

private:
    juce::AbstractFifo fifo{1};
    juce::AudioBuffer<float> buffer;
    std::int64_t audioCountdown = 0;
};

} // namespace Sampler
