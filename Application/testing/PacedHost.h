// For benchmarks: an audio thread that requests blocks at regular times, like a sound card.

#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <chrono>
#include <thread>

namespace Sampler
{
class QvRendererModel;
}

namespace test
{

/// Renders audio on its own thread, which has real-time priority if the system allows it. Don't render audio with the
/// same renderer on another thread.
class PacedHost
{
public:
    using Milliseconds = std::chrono::duration<double, std::milli>;

    struct Timing
    {
        /// The number of blocks that took longer to render than to play.
        int lateBlocks = 0;
        Milliseconds longestBlock{};
    };

    /// Prepares the renderer for live playing, and starts the thread. The events are added to the first block.
    PacedHost(Sampler::QvRendererModel& playedRenderer, int framesPerBlock, const juce::MidiBuffer& events);

    /// Returns the timing of all blocks that were rendered since the last call.
    Timing takeTiming() { return {lateBlocks.exchange(0), longestBlock.exchange({})}; }
    /// Returns the clock that measures how much processor time the audio thread has used. Pass it to clock_gettime().
    clockid_t getCpuClock();

private:
    void play(juce::MidiBuffer midi, const std::stop_token& stop);

    Sampler::QvRendererModel& renderer;
    const int blockFrames;
    std::atomic<int> lateBlocks = 0;
    std::atomic<Milliseconds> longestBlock{};
    std::jthread thread;
};

} // namespace test
