#include "QvBackend/Processing/Rendering/testing/BareRenderer.h"
#include "support/AllocationCounter.h"

#include <benchmark/benchmark.h>

#include <condition_variable>
#include <ctime>
#include <mutex>
#include <thread>

namespace Sampler
{
namespace
{

constexpr int blockFrames = 64;

/// Reports the CPU time as a percentage of the duration of the blocks.
void reportLoad(benchmark::State& state)
{
    const double seconds = static_cast<double>(state.iterations()) * blockFrames / test::BareRenderer::rate;
    state.counters["load_percent"] = {seconds / 100.0, benchmark::Counter::kIsRate | benchmark::Counter::kInvert};
}

/// Renders silent blocks with one event each. The argument is the number of latency buffers. To get the cost of the
/// renderer alone, subtract the result of idleEngine.
void renderBlock(benchmark::State& state)
{
    test::BareRenderer renderer;
    renderer.setNonRealtime(false);
    renderer.prepare(static_cast<std::uint32_t>(state.range(0)), blockFrames);
    renderer.block(blockFrames, {test::toneOffAt(0)});

    ReservedMidiBuffer midi;
    std::size_t allocations = 0;
    for (auto _ : state)
    {
        const test::AllocationCounter counter;
        midi.addEvent(juce::MidiMessage::controllerEvent(1, 20, 0), 0);
        renderer.processBlock(spanOf(renderer.hostBuffer), midi, {});
        allocations += counter.allocations();
    }
    reportLoad(state);
    state.counters["allocations"] = static_cast<double>(allocations);
}
BENCHMARK(renderBlock)->Arg(0)->Arg(1)->MeasureProcessCPUTime();

/// Measures how much time two threads need to wake each other. Rendering on a separate thread can't be faster than
/// this.
void bareHandOver(benchmark::State& state)
{
    std::mutex mutex;
    std::condition_variable turnChanged;
    bool isHostsTurn = true;
    const auto takeTurn = [&](bool isHost)
    {
        std::unique_lock lock(mutex);
        turnChanged.wait(lock, [&] { return isHostsTurn == isHost; });
        isHostsTurn = !isHost;
        lock.unlock();
        turnChanged.notify_one();
    };

    const std::jthread other(
        [&]
        {
            for (auto turns = state.max_iterations; turns > 0; --turns)
                takeTurn(false);
        });
    for (auto _ : state)
        takeTurn(true);
    reportLoad(state);
}
BENCHMARK(bareHandOver)->MeasureProcessCPUTime();

double cpuSeconds(clockid_t clock)
{
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
}

/// Renders the same blocks as renderBlock, but at the speed of a real host. So the render thread has finished its work
/// before the next block arrives, and the host never has to wait.
void renderAheadInRealTime(benchmark::State& state)
{
    test::BareRenderer renderer;
    renderer.setNonRealtime(false);
    renderer.prepare(1, blockFrames);
    renderer.block(blockFrames, {test::toneOffAt(0)});

    const std::chrono::duration<double> period(double{blockFrames} / test::BareRenderer::rate);
    const auto otherThreads = [] { return cpuSeconds(CLOCK_PROCESS_CPUTIME_ID) - cpuSeconds(CLOCK_THREAD_CPUTIME_ID); };
    const double othersBefore = otherThreads();
    double hostSeconds = 0.0;
    ReservedMidiBuffer midi;
    for (auto _ : state)
    {
        std::this_thread::sleep_for(period);
        midi.addEvent(juce::MidiMessage::controllerEvent(1, 20, 0), 0);
        const double before = cpuSeconds(CLOCK_THREAD_CPUTIME_ID);
        renderer.processBlock(spanOf(renderer.hostBuffer), midi, {});
        hostSeconds += cpuSeconds(CLOCK_THREAD_CPUTIME_ID) - before;
    }
    const double onePercent = static_cast<double>(state.iterations()) * period.count() / 100.0;
    state.counters["host_thread_percent"] = hostSeconds / onePercent;
    state.counters["other_threads_percent"] = (otherThreads() - othersBefore) / onePercent;
}
BENCHMARK(renderAheadInRealTime)->Iterations(1500);

void idleEngine(benchmark::State& state)
{
    test::BareRenderer renderer;
    renderer.prepare(0, blockFrames);
    renderer.block(blockFrames, {test::toneOffAt(0)});
    for (auto _ : state)
        renderer.getEngine().renderStereoBuses(renderer.hostBuffer.getArrayOfWritePointers(), outputChannelCount,
                                               blockFrames);
    reportLoad(state);
}
BENCHMARK(idleEngine);

void stopRenderThread(benchmark::State& state)
{
    test::BareRenderer renderer;
    renderer.prepare(1, blockFrames);
    std::chrono::duration<double, std::milli> longest{};
    for (auto _ : state)
    {
        renderer.block(blockFrames, {test::clickAt(0)});
        const auto before = std::chrono::steady_clock::now();
        renderer.stop();
        longest = std::max<decltype(longest)>(longest, std::chrono::steady_clock::now() - before);
        renderer.resume();
    }
    state.counters["longest_ms"] = longest.count();
}
BENCHMARK(stopRenderThread)->Iterations(200)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Sampler
