#include "QvBackend/Processing/Rendering/RenderThread.h"

#include "Backend/Exceptions/BackendError.h"
#include "QvBackend/Processing/Midi/testing/MidiBytes.h"
#include "support/Wait.h"

#include <gtest/gtest.h>

#include <future>
#include <numeric>
#include <random>

namespace Sampler
{
namespace
{

using namespace std::chrono_literals;
using Frames = std::vector<float>;

/// A render thread that writes the numbers 1, 2, 3 and so on to the last channel, so that tests can identify each
/// frame. While `isOpen` is false, rendering is paused.
struct CountingThread
{
    explicit CountingThread(RenderTimeouts timeouts = {60s, 60s})
        : thread(std::bind_front(&CountingThread::render, this), timeouts)
    {
    }
    ~CountingThread() { isOpen = true; }

    bool render(const AudioSpan& output, const juce::MidiBuffer& midi, const PlaybackInfo&)
    {
        ++begun;
        test::waitUntil([this] { return isOpen.load(); });
        for (float& sample : output.getChannel(outputChannelCount - 1))
            sample = ++count;
        return !midi.isEmpty();
    }

    Frames exchange(int frames, const test::MidiEvents& events = {})
    {
        juce::AudioBuffer<float> buffer(outputChannelCount, frames);
        ReservedMidiBuffer midi;
        midi.addEvents(test::bufferOf(events), 0, -1, 0);
        thread.exchange(spanOf(buffer), midi, {}, !events.empty());
        const auto last = spanOf(buffer).getChannel(outputChannelCount - 1);
        return {last.begin(), last.end()};
    }

    /// Calls exchange(), and returns the message of the BackendError that it throws. Returns an empty string if it
    /// doesn't throw any.
    std::string failureOf(int frames)
    {
        try
        {
            exchange(frames);
            return {};
        }
        catch (const BackendError& error)
        {
            return error.getMessage();
        }
    }

    std::atomic<bool> isOpen{true};
    std::atomic<int> begun{0};
    float count = 0.0f;
    RenderThread thread;
};

} // namespace

TEST(RenderThread, EveryFrameComesOutExactlyOneLatencyLater)
{
    for (const int buffers : {1, 2, 5})
    {
        CountingThread rig;
        rig.thread.start(buffers, 128);
        std::mt19937 random(1);
        Frames all;
        for (int block = 0; block < 600; ++block)
        {
            // Begin with blocks of a single frame. The thread can store 64 requests, so only 64 frames can be requested
            // ahead. This is less than the latency, so exchange() may have to wait until a request has been completed.
            const int frames = block < 200 ? 1 : std::uniform_int_distribution(1, buffers * 128)(random);
            std::ranges::copy(rig.exchange(frames), std::back_inserter(all));
        }
        Frames expected(all.size());
        std::iota(expected.begin() + buffers * 128, expected.end(), 1.0f);
        EXPECT_TRUE(all == expected) << buffers;
    }
}

TEST(RenderThread, TheHostDoesNotWaitWhileTheLatencyBufferContainsFrames)
{
    CountingThread rig;
    rig.isOpen = false;
    rig.thread.start(2, 4);
    EXPECT_EQ(rig.exchange(4), Frames(4));
    EXPECT_EQ(rig.exchange(4), Frames(4));
}

TEST(RenderThread, ABlockLongerThanTheLatencyFailsAtOnce)
{
    CountingThread rig({1h, 60s});
    rig.thread.start(1, 4);
    EXPECT_TRUE(rig.failureOf(9).ends_with("Request queue is full."));
    EXPECT_TRUE(rig.failureOf(5).ends_with("Not enough in audio queue."));
    EXPECT_EQ(rig.exchange(4), Frames(4));
    EXPECT_EQ(rig.exchange(2), (Frames{1, 2}));
}

TEST(RenderThread, TheDelayIsTheSameAfterATimeOut)
{
    CountingThread rig({5ms, 60s});
    rig.isOpen = false;
    rig.thread.start(1, 4);
    rig.exchange(3);
    EXPECT_TRUE(rig.failureOf(3).ends_with("Not enough in audio queue."));

    // The failed call asked for the last frame of the initial silence, and for the frames 1 and 2. These two frames are
    // now too late. The thread drops them as soon as it has rendered them, so the next call gets frame 3.
    rig.isOpen = true;
    ASSERT_TRUE(test::waitUntil([&] { return rig.begun == 2; }));
    EXPECT_EQ(rig.exchange(1), (Frames{3}));
}

TEST(RenderThread, AnExportHasNoTimeOut)
{
    constexpr auto timeOut = 1ms;
    CountingThread rig({timeOut, 60s});
    rig.thread.hasNoTimeout = true;
    rig.isOpen = false;
    rig.thread.start(1, 4);
    rig.exchange(4);
    auto next = std::async(std::launch::async, [&] { return rig.exchange(4); });
    EXPECT_EQ(next.wait_for(50 * timeOut), std::future_status::timeout);
    rig.isOpen = true;
    EXPECT_EQ(next.get(), (Frames{1, 2, 3, 4}));
}

TEST(RenderThread, IsQuietForReturnsFalseUntilTheGracePeriodEnds)
{
    CountingThread rig;
    rig.isOpen = false;
    rig.thread.start(1, 4);
    EXPECT_TRUE(rig.thread.isQuietFor(100));

    rig.exchange(4, {{0, {0x90, 60, 1}}});
    ASSERT_TRUE(test::waitUntil([&] { return rig.begun == 1; }));
    EXPECT_FALSE(rig.thread.isQuietFor(100)) << "while it is being rendered";

    rig.isOpen = true;
    int frames = 0;
    for (; !rig.thread.isQuietFor(100); frames += 4)
        rig.exchange(4);
    EXPECT_GT(frames, 100);
    EXPECT_LE(frames, 108);
}

TEST(RenderThread, AStopThatTimesOutChangesNothing)
{
    CountingThread rig({60s, 5ms});
    rig.isOpen = false;
    rig.thread.start(1, 2);
    rig.exchange(2);
    ASSERT_TRUE(test::waitUntil([&] { return rig.begun == 1; }));

    juce::MidiBuffer unsent;
    EXPECT_THROW(rig.thread.stop(unsent), BackendError);
    rig.isOpen = true;
    EXPECT_EQ(rig.exchange(2), (Frames{1, 2}));
    EXPECT_EQ(rig.exchange(2), (Frames{3, 4}));
}

} // namespace Sampler
