#include "QvBackend/Processing/Rendering/AudioQueue.h"

#include <limits>

namespace Sampler
{

void AudioQueue::setSize(int capacity)
{
    buffer.setSize(outputChannelCount, capacity);
    fifo.setTotalSize(capacity);
    // A negative countdown marks the queue as silent. Don't use the lowest number, because the countdown continues and
    // would overflow.
    audioCountdown = std::numeric_limits<std::int64_t>::min() / 2;
    // Write to the whole buffer now, so that the system provides its memory. Otherwise the audio thread would have to
    // wait for this.
    spanOf(buffer).clear();
}

void AudioQueue::write(const AudioSpan& source, bool containsAudio)
{
    const auto pieces = fifo.write(source.getFrameCount());
    const AudioSpan ring = spanOf(buffer);
    ring.slice(pieces.startIndex1, pieces.blockSize1).copyFrom(source);
    ring.slice(pieces.startIndex2, pieces.blockSize2).copyFrom(source.slice(pieces.blockSize1, pieces.blockSize2));
    if (containsAudio)
        audioCountdown = fifo.getTotalSize() - 1;
}

void AudioQueue::writeSilence(int frameCount)
{
    const auto pieces = fifo.write(frameCount);
    spanOf(buffer).slice(pieces.startIndex1, pieces.blockSize1).clear();
    spanOf(buffer).slice(pieces.startIndex2, pieces.blockSize2).clear();
}

int AudioQueue::read(const AudioSpan& destination)
{
    int start1 = 0, size1 = 0, start2 = 0, size2 = 0;
    fifo.prepareToRead(destination.getFrameCount(), start1, size1, start2, size2);
    const AudioSpan ring = spanOf(buffer);
    destination.copyFrom(ring.slice(start1, size1));
    destination.slice(size1, size2).copyFrom(ring.slice(start2, size2));
    return discard(size1 + size2);
}

int AudioQueue::discard(int frameCount)
{
    const int taken = std::min(frameCount, getNumReady());
    fifo.finishedRead(taken);
    audioCountdown -= taken;
    return taken;
}

} // namespace Sampler
