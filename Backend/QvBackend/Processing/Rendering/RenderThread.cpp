/*
 * Connects the host's audio thread with a render thread through a queue of requests and a queue of
 * finished audio. start() fills the audio queue with silence as long as the latency. Each
 * exchange() then adds a request and takes out equally many frames, so the delay stays constant.
 * One mutex protects both queues, and is unlocked while a block is rendered. A stop() that
 * succeeds empties the request queue, and start() can follow.
 */
#include "QvBackend/Processing/Rendering/RenderThread.h"

#include "Backend/Exceptions/BackendError.h"
#include "Backend/Model/AsyncTriggering.h"

namespace Sampler
{
namespace
{

constexpr auto requestQueueIsFull = "Synchronization timed out during asynchronous rendering. Request queue is full.";
constexpr auto audioIsMissing = "Synchronization timed out during asynchronous rendering. Not enough in audio queue.";

} // namespace

RenderThread::RenderThread(Render renderFunction, RenderTimeouts renderTimeouts)
    : Thread("Renderer"), render(std::move(renderFunction)), timeouts(renderTimeouts)
{
}

void RenderThread::start(int latencyBufferCount, int bufferFrameCount)
{
    const std::lock_guard lock(mutex);
    latencyFrameCount = latencyBufferCount * bufferFrameCount;
    renderBuffer.setSize(outputChannelCount, latencyFrameCount);
    // The extra buffer leaves room for a new block while the full latency is still unread. Two
    // buffers of 512 frames need 1536 frames, of which 1024 start as silence.
    audioQueue.setSize(latencyFrameCount + bufferFrameCount);
    audioQueue.writeSilence(latencyFrameCount);
    overdueFrameCount = 0;
    shouldLeave = false;

    // If the process has no permission for real-time scheduling, startRealtimeThread() fails. Then start a normal
    // thread with a high priority.
    if (!startRealtimeThread({}) && !startThread(Priority::highest))
        throw BackendError("Failed to start asynchronous processing thread.");
    // The new thread needs the mutex before it can do anything, so it can't set `hasLeft` to true
    // before this line. If the start fails, `hasLeft` stays true.
    hasLeft = false;
}

std::uint64_t RenderThread::stop(juce::MidiBuffer& unsentMidi)
{
    std::unique_lock lock(mutex);
    askToLeave();
    if (!progressMade.wait_for(lock, timeouts.stop, [this] { return hasLeft; }))
    {
        // Let the thread continue. If it were killed, the locks of the engine could stay locked.
        shouldLeave = false;
        throw BackendError("Failed to stop asynchronous processing thread in a timely manner.");
    }
    // Waiting with a locked mutex can't deadlock here, because the thread doesn't need it again
    // after setting `hasLeft`.
    waitForThreadToExit(-1);

    std::uint64_t unrenderedFrameCount = 0;
    for (; requestCount > 0; popRequest())
    {
        carryOver(requestAt(0).midi, unsentMidi);
        unrenderedFrameCount += requestAt(0).position.skippedFrameCount + requestAt(0).frameCount;
    }
    return unrenderedFrameCount;
}

void RenderThread::shutDown() noexcept
{
    {
        const std::lock_guard lock(mutex);
        askToLeave();
    }
    waitForThreadToExit(-1);
}

void RenderThread::askToLeave()
{
    shouldLeave = true;
    workChanged.notify_one();
}

template <typename Condition>
bool RenderThread::waitForProgress(std::unique_lock<std::mutex>& lock, Condition condition)
{
    // Checks `hasNoTimeout` again after each period, so a change takes effect during a wait.
    while (!progressMade.wait_for(lock, timeouts.block, condition))
        if (!hasNoTimeout)
            return false;
    return true;
}

void RenderThread::exchange(const AudioSpan& output, ReservedMidiBuffer& midi, const PlaybackInfo& position,
                            bool startsSound)
{
    const int frameCount = output.getFrameCount();
    std::unique_lock lock(mutex);
    // Such a block could never be filled from earlier requests. It is refused before `midi` is
    // swapped, so the caller keeps the events.
    if (frameCount > latencyFrameCount)
        throw BackendError(frameCount > audioQueue.getCapacity() ? requestQueueIsFull : audioIsMissing);

    if (!waitForProgress(lock, [this] { return requestCount < requests.size(); }))
        throw BackendError(requestQueueIsFull);
    ProcessingRequest& request = requestAt(requestCount++);
    // Swapping avoids a copy. The caller gets an empty buffer back, because popRequest() clears
    // it.
    request.midi.swapWith(midi);
    request.frameCount = frameCount;
    request.position = position;
    request.startsSound = startsSound;
    soundingRequestCount += startsSound;

    const auto hasAudio = [&] { return audioQueue.getNumReady() >= frameCount; };
    if (!hasAudio())
    {
        workChanged.notify_one();
        if (!waitForProgress(lock, hasAudio))
        {
            // If 200 of 512 frames are ready, they are dropped now, and the other 312 as soon as
            // they are rendered.
            overdueFrameCount += frameCount - audioQueue.discard(frameCount);
            throw BackendError(audioIsMissing);
        }
    }
    audioQueue.read(output);

    // Unlock the mutex before waking the render thread. Otherwise the render thread would wake up only to wait for the
    // mutex.
    lock.unlock();
    workChanged.notify_one();
}

bool RenderThread::isQuietFor(std::int64_t frameCount) const
{
    const std::lock_guard lock(mutex);
    return soundingRequestCount == 0 && !audioQueue.containsAudioWithGracePeriod(frameCount);
}

void RenderThread::run()
{
    const ScopedAsyncTriggering asyncTriggering;
    const auto canRender = [this] { return requestCount > 0 && requestAt(0).frameCount <= audioQueue.getFreeSpace(); };

    std::unique_lock lock(mutex);
    while (true)
    {
        // The condition is checked before waiting, so a notification that came during rendering
        // isn't lost.
        workChanged.wait(lock, [&] { return shouldLeave || canRender(); });
        if (shouldLeave)
            break;
        renderOldestRequest(lock);
    }
    hasLeft = true;
    progressMade.notify_all();
}

void RenderThread::renderOldestRequest(std::unique_lock<std::mutex>& lock)
{
    ProcessingRequest& request = requestAt(0);
    const AudioSpan block = spanOf(renderBuffer).slice(0, request.frameCount);
    // The request stays valid without the lock: exchange() only fills unused slots, and stop()
    // removes requests only after this thread has left.
    lock.unlock();
    const bool isAudible = render(block, request.midi, request.position);
    lock.lock();

    audioQueue.write(block, isAudible);
    // Overdue frames are dropped before the host is woken, so it can't read audio that is too old.
    overdueFrameCount -= audioQueue.discard(overdueFrameCount);
    popRequest();
    lock.unlock();
    progressMade.notify_one();
    lock.lock();
}

void RenderThread::popRequest()
{
    requestAt(0).midi.clear();
    soundingRequestCount -= requestAt(0).startsSound;
    oldestRequest = (oldestRequest + 1) % requests.size();
    --requestCount;
}

} // namespace Sampler
