#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

#include "QvFrontend/Toolkit/Look/DefaultLook.h"

#include <benchmark/benchmark.h>

namespace Sampler
{
namespace
{

/// Each label is also a LookAndFeel with its own table of colours, so it takes a while to create a label.
void makeThousandLabels(benchmark::State& state)
{
    const juce::ScopedJuceInitialiser_GUI gui;
    const DefaultLook look;
    for (auto _ : state)
        benchmark::DoNotOptimize(std::vector<QvLabel>(1000));
}
BENCHMARK(makeThousandLabels)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Sampler
