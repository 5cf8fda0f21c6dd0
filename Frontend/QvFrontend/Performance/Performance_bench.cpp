/*
 * Measures how long the poly-map controller takes to queue notes, and how long the performance
 * page takes to follow changes to instruments with 40 or 200 articulations. Each benchmark builds
 * its rig outside the timed loop and then repeats one action, so the cost of loading isn't
 * counted.
 */
#include "Frontend/MasterController.h"
#include "QvBackend/Scripting/ScriptRunner.h"
#include "QvFrontend/Performance/PolyMap/QvPolyMapController.h"
#include "QvFrontend/Performance/testing/PerformanceRig.h"
#include "support/AllocationCounter.h"

#include <benchmark/benchmark.h>

namespace Sampler
{
namespace
{

/// Loads an instrument with `count` articulations. The instrument doesn't contain a script, so the player shows the
/// built-in page.
struct ManyChildren : test::PerformanceRig
{
    explicit ManyChildren(int count)
    {
        tone.presets.clear();
        tone.performanceScript.clear();
        tone.articulations.resize(count, tone.articulations.front());
        // The copies share the id and title of the first articulation, so number them from
        // "Articulation 0" upwards.
        for (int index = 0; auto& articulation : tone.articulations)
            articulation.title = articulation.id = "Articulation " + std::to_string(index++);
        load();
        settle();
    }
};

void queueNote(benchmark::State& state)
{
    // A batch must fit into the note queue of the controller, which holds 1023 events. Otherwise
    // the loop would measure the overflow path.
    constexpr int batch = 500;
    ManyChildren rig(2);
    MasterController master;
    QvPolyMapView circle("circle");
    QvPolyMapController controller("circle", master, rig.undoManager);
    controller.bind(circle, rig.model);
    while (state.KeepRunningBatch(batch))
    {
        const test::AllocationCounter counter;
        for (int count = 0; count < batch; ++count)
            controller.handleNoteOn(1, 60, 1);
        // Empty the queue outside the measured time. With 100000 iterations this happens 200
        // times, and the counter adds up the allocations of all these batches.
        state.PauseTiming();
        state.counters["allocations"] += static_cast<double>(counter.allocations());
        controller.timerCallback();
        state.ResumeTiming();
    }
}
BENCHMARK(queueNote)->Iterations(100000);

void bindTwoHundredChildren(benchmark::State& state)
{
    ManyChildren rig(200);
    for (auto _ : state)
    {
        // Deselect first, or from the second pass on, the articulation would already be selected.
        rig.model.deselectEntry();
        rig.model.instruments.at(0)->articulations.at(0)->select();
        rig.settle();
    }
}
BENCHMARK(bindTwoHundredChildren)->Unit(benchmark::kMillisecond)->Iterations(20);

void refillFortyCards(benchmark::State& state)
{
    ManyChildren rig(40);
    for (auto _ : state)
        rig.model.instruments.at(0)->getScriptRunner().run(ScriptSection::articulationAddedRemoved);
}
BENCHMARK(refillFortyCards)->Unit(benchmark::kMillisecond)->Iterations(100);

void stepAmongFortyCards(benchmark::State& state)
{
    ManyChildren rig(40);
    auto& selector = rig.selector();
    selector.goToArticIdx(20);
    // The loop presses the first two image buttons in turn, so the selector must contain at least
    // two.
    const auto arrows = test::findAllIn<juce::ImageButton>(selector);
    for (std::size_t step = 0; auto _ : state)
        arrows[step++ % 2]->onClick();
}
BENCHMARK(stepAmongFortyCards)->Unit(benchmark::kMillisecond)->Iterations(100);

} // namespace
} // namespace Sampler
