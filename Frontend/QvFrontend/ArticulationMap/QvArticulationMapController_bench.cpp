#include "testing/EditorRig.h"

#include <benchmark/benchmark.h>

namespace Sampler
{
namespace
{

struct LargeRig : test::EditorRig
{
    LargeRig(int articulationCount, bool open) : EditorRig({.open = open})
    {
        tone.presets.clear();
        tone.articulations.assign(articulationCount, content::Articulation(tone.articulations.front()));
        for (int number = 0; auto& articulation : tone.articulations)
            articulation.id = std::to_string(number++);
    }
};

void openEditorOverSixteenInstrumentsOfForty(benchmark::State& state)
{
    LargeRig rig(40, false);
    const auto definition = rig.write();
    for (int count = 0; count < 16; ++count)
        rig.model.loadInstrument(definition);
    rig.waitForPreloads();
    for (auto _ : state)
    {
        rig.openEditor();
        rig.settle();
    }
}
BENCHMARK(openEditorOverSixteenInstrumentsOfForty)->Unit(benchmark::kMillisecond)->Iterations(5);

void loadTwoHundredArticulations(benchmark::State& state)
{
    LargeRig rig(200, state.range(0) != 0);
    const auto definition = rig.write();
    for (auto _ : state)
    {
        rig.model.loadInstrument(definition);
        rig.settle();

        state.PauseTiming();
        rig.model.reset();
        rig.settle();
        state.ResumeTiming();
    }
}
BENCHMARK(loadTwoHundredArticulations)->ArgName("editor")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->Iterations(5);

/// Estimates how long a remap locks the MIDI mutex. Shortly before the remap unlocks the mutex, it sets the switch type
/// of each new instrument. So this benchmark measures the time until the last switch type is set.
void holdMidiMutexForRemapOfSixteen(benchmark::State& state)
{
    using Clock = std::chrono::steady_clock;
    LargeRig rig(16, state.range(0) != 0);
    for (auto _ : state)
    {
        rig.model.reset();
        rig.load();
        rig.settle();

        Clock::time_point end;
        std::vector<Subscription> typeChanges;
        const Subscription additions(
            rig.model.instruments.added, [&](std::size_t index)
            { typeChanges.emplace_back(rig.model.instruments.at(index)->switchType, [&] { end = Clock::now(); }); });
        const auto start = Clock::now();
        rig.model.remapWithMidiChannels();
        state.SetIterationTime(std::chrono::duration<double>(end - start).count());
    }
}
BENCHMARK(holdMidiMutexForRemapOfSixteen)
    ->ArgName("editor")
    ->Arg(0)
    ->Arg(1)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(5);

} // namespace
} // namespace Sampler
