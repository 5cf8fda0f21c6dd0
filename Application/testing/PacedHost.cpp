#include "testing/PacedHost.h"

#include "QvBackend/Processing/Rendering/AudioQueue.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvBackend/testing/TestInstance.h"

#include <pthread.h>

namespace test
{

PacedHost::PacedHost(Sampler::QvRendererModel& playedRenderer, int framesPerBlock, const juce::MidiBuffer& events)
    : renderer(playedRenderer), blockFrames(framesPerBlock)
{
    renderer.setNonRealtime(false);
    renderer.prepareToPlay(TestInstance::sampleRate, blockFrames);
    thread = std::jthread([this, events](std::stop_token stop) { play(events, stop); });
}

clockid_t PacedHost::getCpuClock()
{
    clockid_t clock{};
    pthread_getcpuclockid(thread.native_handle(), &clock);
    return clock;
}

void PacedHost::play(juce::MidiBuffer midi, const std::stop_token& stop)
{
    using Clock = std::chrono::steady_clock;
    const sched_param priority{.sched_priority = 5};
    pthread_setschedparam(pthread_self(), SCHED_FIFO, &priority);

    const Milliseconds period(1000.0 * blockFrames / TestInstance::sampleRate);
    juce::AudioBuffer<float> buffer(Sampler::outputChannelCount, blockFrames);
    while (!stop.stop_requested())
    {
        const auto start = Clock::now();
        renderer.processBlock(Sampler::spanOf(buffer), midi, {});
        midi.clear();
        const Milliseconds taken = Clock::now() - start;
        if (taken > longestBlock.load())
            longestBlock = taken;
        lateBlocks += taken > period;
        std::this_thread::sleep_until(start + period);
    }
}

} // namespace test
