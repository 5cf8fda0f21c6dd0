// A thread that renders audio ahead of the host, and the queues between this thread and the host's audio thread.

#pragma once

#include "QvBackend/Processing/Midi/MidiBuffers.h"
#include "QvBackend/Processing/Rendering/AudioQueue.h"
#include "QvBackend/Processing/Rendering/PlaybackInfo.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>

namespace Sampler
{

struct RenderTimeouts
{
    std::chrono::milliseconds block{10'000};
    std::chrono::milliseconds stop{5'000};
};

/// With each block, the host's audio thread requests new frames, and receives the same number of frames from earlier
/// requests. So the audio is always delayed by the latency that was passed to start(), no matter how fast the threads
/// are.
///
/// Not thread-safe: the caller makes sure that calls don't overlap.
class RenderThread : private juce::Thread
{
public:
    /// Fills the output. Returns false if the block is silent and no sound can follow without new events. Must not
    /// throw exceptions.
    using Render = std::function<bool(const AudioSpan& output, const juce::MidiBuffer& midi, const PlaybackInfo&)>;

    explicit RenderThread(Render renderFunction, RenderTimeouts renderTimeouts = {});
    ~RenderThread() override { shutDown(); }

    /// Call this only if the thread isn't running. The latency in frames is the product of both arguments, and must be
    /// at least 1.
    void start(int latencyBufferCount, int bufferFrameCount);
    /// Drops the finished audio, and moves the events that weren't rendered to `unsentMidi`. Returns the number of
    /// frames that weren't rendered. If the thread doesn't stop in time, throws a BackendError, and the thread
    /// continues.
    std::uint64_t stop(juce::MidiBuffer& unsentMidi);
    /// Stops the thread, and waits for it without a time limit.
    void shutDown() noexcept;
    bool isRunning() const { return isThreadRunning(); }

    /// Called on the audio thread. Doesn't allocate memory. Requests a new block with the events in `midi`, and empties
    /// `midi`. Fills the output with audio that was requested earlier. Throws a BackendError if this audio isn't ready
    /// in time, or if the block is longer than the latency.
    ///
    /// Set `startsSound` to true if the block may start a sound. isQuietFor() then returns false until the block has
    /// been rendered.
    void exchange(const AudioSpan& output, ReservedMidiBuffer& midi, const PlaybackInfo& position, bool startsSound);

    /// Called on the audio thread. Returns true if all blocks that can start a sound have been rendered, and if at
    /// least `frameCount` silent frames have followed the last audible frame.
    bool isQuietFor(std::int64_t frameCount) const;

    /// Thread-safe. Set this to true during an export. exchange() then waits without a time limit, because a timeout
    /// would leave a gap in the exported audio.
    std::atomic<bool> hasNoTimeout{false};

private:
    struct ProcessingRequest
    {
        ReservedMidiBuffer midi;
        int frameCount = 0;
        PlaybackInfo position;
        bool startsSound = false;
    };

    void run() override;
    void renderOldestRequest(std::unique_lock<std::mutex>& lock);
    ProcessingRequest& requestAt(std::size_t age) { return requests[(oldestRequest + age) % requests.size()]; }
    void popRequest();
    void askToLeave();
    template <typename Condition>
    bool waitForProgress(std::unique_lock<std::mutex>& lock, Condition condition);

    const Render render;
    const RenderTimeouts timeouts;
    int latencyFrameCount = 0;
    juce::AudioBuffer<float> renderBuffer;

    /// Protects the members below. It isn't locked while a block is rendered.
    mutable std::mutex mutex;
    /// The render thread waits for `workChanged`. Threads that wait for the render thread use `progressMade`.
    std::condition_variable workChanged, progressMade;
    /// A ring buffer. A request is removed when its audio has been written to `audioQueue`.
    std::array<ProcessingRequest, 64> requests;
    std::size_t oldestRequest = 0;
    std::size_t requestCount = 0;
    int soundingRequestCount = 0;
    AudioQueue audioQueue;
    /// The number of frames that weren't ready before the timeout. They are dropped when they are ready, so that the
    /// latency stays the same.
    int overdueFrameCount = 0;
    bool shouldLeave = false;
    bool hasLeft = true;
};

} // namespace Sampler
