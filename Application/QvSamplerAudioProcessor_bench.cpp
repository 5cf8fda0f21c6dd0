#include "QvSamplerAudioProcessor.h"

#include <benchmark/benchmark.h>

#include <sys/resource.h>

/// What a host does to every plug-in when it scans them.
static void MakeAndDeleteAProcessor(benchmark::State& state)
{
    const juce::ScopedJuceInitialiser_GUI juce;
    for (auto _ : state)
        Sampler::QvSamplerAudioProcessor().prepareToPlay(48000, 512);

    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    state.counters["peak_MiB"] = usage.ru_maxrss / 1024.0;
}
BENCHMARK(MakeAndDeleteAProcessor)->Unit(benchmark::kMillisecond)->UseRealTime();
