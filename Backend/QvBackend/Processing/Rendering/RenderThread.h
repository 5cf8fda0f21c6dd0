// The thread that renders ahead of the host, with the queues that lead to it and back.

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

/// Each block of the host puts one request in and takes as many frames out. Between blocks the frames that are
/// requested, being rendered or queued always add up to the latency, so the delay is exact however the threads run.
///
/// The caller keeps its calls from overlapping.
class RenderThread : private juce::Thread
{
public:
    /// Fills the output and answers whether it counts as audible. It throws nothing.
    using Render = std::function<bool(const AudioSpan& output, const juce::MidiBuffer& midi, const PlaybackInfo&)>;

    explicit RenderThread(Render renderFunction, RenderTimeouts renderTimeouts = {});
    ~RenderThread() override { shutDown(); }

    /// For a thread that isn't running, and a latency of at least one frame.
    void start(int latencyBufferCount, int bufferFrameCount);
    /// Drops the queued audio, hands over the events that weren't rendered, and answers how many frames weren't. When a
    /// render doesn't end in time it throws a BackendError, and the thread goes on as before.
    std::uint64_t stop(juce::MidiBuffer& unsentMidi);
    /// Waits for the thread as long as it takes.
    void shutDown() noexcept;
    bool isRunning() const { return isThreadRunning(); }

    /// Audio thread: allocates nothing. Requests a block, with `midi` swapped for an empty buffer, and fills the output
    /// with what was requested one latency ago. A block that `startsSound` keeps `isQuietFor` false until it is
    /// rendered. Throws a BackendError when the frames don't come in time, or never can.
    void exchange(const AudioSpan& output, ReservedMidiBuffer& midi, const PlaybackInfo& position, bool startsSound);

    /// Audio thread. Whether nothing is about to sound, and nothing audible has left for so many frames.
    bool isQuietFor(std::int64_t frameCount) const;

    /// Any thread. An export waits for its blocks as long as they take: a time-out would leave a hole in it.
    std::atomic<bool> isPatient{false};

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

    /// Guards all below. Nobody holds it over a render.
    mutable std::mutex mutex;
    /// The render thread waits for the first, its caller for the second.
    std::condition_variable workChanged, progressMade;
    /// A ring. A request stays in it until its audio is written.
    std::array<ProcessingRequest, 64> requests;
    std::size_t oldestRequest = 0;
    std::size_t requestCount = 0;
    int soundingRequestCount = 0;
    AudioQueue audioQueue;
    /// Frames for which the host has stopped waiting.
    int overdueFrameCount = 0;
    bool shouldLeave = false;
    bool hasLeft = true;
};

} // namespace Sampler
