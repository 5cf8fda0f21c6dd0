// Measures the stages of a merge on one core and on all cores, and how quickly a merge ends when it is cancelled.

#include "QvBackend/Processing/Merging/MixPasses.h"
#include "QvBackend/Processing/Merging/QvMicMerging.h"
#include "QvBackend/Processing/Merging/SampleMatching.h"
#include "QvBackend/Processing/Merging/SourceAnalysis.h"
#include "QvBackend/Processing/Merging/testing/MergeContent.h"
#include "QvBackend/testing/TestInstance.h"
#include "support/Files.h"

#include <benchmark/benchmark.h>

#include <fstream>
#include <malloc.h>

namespace Sampler::MicMerging
{
namespace
{

using Clock = std::chrono::steady_clock;

/// Two microphone positions with stereo samples. Each sample is 10 s long.
struct Sources
{
    // Writes the files and builds the queue before the measured loops begin, so that the pass
    // benchmarks don't include this work. For 64 samples, passes 32 to writeSinePositions().
    explicit Sources(std::int64_t sampleCount)
    {
        const test::Tone tone{.seconds = 10, .amplitude = 0.4, .channels = 2, .sampleRate = 48000};
        for (const auto& path : test::writeSinePositions(
                 folder.path(), {{"close", "CLOSE", tone}, {"room", "ROOM", tone}}, static_cast<int>(sampleCount / 2)))
            data.sources.push_back({path});
        queue = createSampleMixQueue(
            createSampleReferenceMap(createArticulationSourceMap(data.sources), data.newMicPositionName));
    }

    // The order of the members matters. `data` takes a pointer to the engine of `instance`, and
    // the folder is destroyed last, after everything that may use its files.
    const test::TempDir folder;
    test::TestInstance instance;
    ProcessData data{.engine = &instance.model.getEngine(), .newMicPositionName = "Mix", .instrumentTitle = "Strings"};
    SampleMixQueue queue;
};

// `name` must include the colon, as in "VmRSS:". The system gives the value in kilobytes, so 2048
// becomes 2. If the name isn't found, the result is 0.
double readStatusMegabytes(const std::string& name)
{
    std::ifstream status("/proc/self/status");
    double kilobytes = 0;
    for (std::string word; status >> word;)
        if (word == name)
            status >> kilobytes;
    return kilobytes / 1024;
}

// A function type as parameter becomes a pointer, so the sequential and the parallel pass must
// have the same signature.
void peakPass(benchmark::State& state, decltype(calculatePeakLevel) pass)
{
    const Sources sources(state.range());
    for (auto _ : state)
        benchmark::DoNotOptimize(pass(sources.data.engine, sources.queue, {}));
}

void mixPass(benchmark::State& state, decltype(mixFilesToDestinationArchive) pass)
{
    const Sources sources(state.range());
    for (auto _ : state)
        pass(sources.data.engine, sources.queue, sources.folder / "mix.qvarc", 1.0f, {});
}

void wholeMerge(benchmark::State& state)
{
    const Sources sources(state.range());
    // Returns freed memory from the preparation to the system. Otherwise, the merge could reuse
    // it, and the counter would show too little.
    malloc_trim(0);
    // Resets the highest memory usage that the system has recorded for this process.
    std::ofstream("/proc/self/clear_refs") << 5;
    // Read after the reset, so the later peak minus this value is what the merge needed in
    // addition.
    const double before = readStatusMegabytes("VmRSS:");
    // The outcome is destroyed without completeMerge(), which deletes the new files. So the name
    // is free again for the next iteration.
    for (auto _ : state)
        if (!runMerge(sources.data).files)
            state.SkipWithError("The merge failed.");
    state.counters["further MB"] = readStatusMegabytes("VmHWM:") - before;
}

void cancelWhileMixing(benchmark::State& state)
{
    const Sources sources(state.range());
    for (auto _ : state)
    {
        // The maximum means that nobody has asked yet, so `shouldStop` returns false until the
        // mixing has been running for 300 ms.
        auto askedAt = Clock::time_point::max();
        runMerge(sources.data, {.setStatus =
                                    [&](const std::string& status)
                                {
                                    if (status.starts_with("Mixing"))
                                        askedAt = Clock::now() + std::chrono::milliseconds(300);
                                },
                                .shouldStop = [&] { return Clock::now() >= askedAt; }});
        // Counts from the request, not from the start of the merge. If the request is due at 2.0 s
        // and runMerge() returns at 2.1 s, the result is 0.1 s. This includes the wait for the
        // next call of `shouldStop`.
        state.SetIterationTime(std::chrono::duration<double>(Clock::now() - askedAt).count());
    }
}

void once(benchmark::internal::Benchmark* benchmark)
{
    benchmark->Arg(64)->Iterations(1)->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(peakPass, sequential, calculatePeakLevel)->Apply(once);
BENCHMARK_CAPTURE(peakPass, parallel, calculatePeakLevel_parallel)->Apply(once);
BENCHMARK_CAPTURE(mixPass, sequential, mixFilesToDestinationArchive)->Apply(once);
BENCHMARK_CAPTURE(mixPass, parallel, mixFilesToDestinationArchive_parallel)->Apply(once);
// The second run with 128 samples shows whether the memory usage grows with the number of samples.
BENCHMARK(wholeMerge)->Apply(once)->Arg(128);
BENCHMARK(cancelWhileMixing)->Apply(once)->UseManualTime();

} // namespace
} // namespace Sampler::MicMerging
