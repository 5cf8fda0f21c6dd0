// For benchmarks: an audio thread that asks for blocks at a sound card's pace.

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

/// Its thread has real-time priority where the system grants it. Nothing else may render meanwhile.
class PacedHost
{
public:
    using Milliseconds = std::chrono::duration<double, std::milli>;

    struct Timing
    {
        /// Those that took longer than they last.
        int lateBlocks = 0;
        Milliseconds longestBlock{};
    };

    /// Prepares the renderer to play live. The events go into the first block.
    PacedHost(Sampler::QvRendererModel& playedRenderer, int framesPerBlock, const juce::MidiBuffer& events);

    /// Of the blocks since the last call.
    Timing takeTiming() { return {lateBlocks.exchange(0), longestBlock.exchange({})}; }
    /// For clock_gettime(): the processor time of the audio thread.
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
