#include "QvFrontend/Mixer/testing/MixerRig.h"

#include "Frontend/MasterController.h"
#include "QvFrontend/Mixer/QvMixerController.h"
#include "QvFrontend/Toolkit/testing/RepaintCounter.h"

#include <benchmark/benchmark.h>

#include <malloc.h>

namespace Sampler
{
namespace
{

/// Sixteen instruments with five microphone positions each. The editor is closed.
struct Orchestra : test::MixerRig
{
    Orchestra() : MixerRig({.open = false})
    {
        for (const std::string id : {"tree", "far", "surround"})
            tone.micPositions.push_back({.id = id, .title = id, .sortIndex = 3});
        for (const auto definition = write(); model.instruments.size() < 16;)
            model.loadInstrument(definition, {.ids = {"sus"}});
        waitForPreloads();
    }
};

/// The mixer page alone, without the rest of the editor.
struct Page
{
    explicit Page(test::MixerRig& rig) : controller(master, rig.undoManager)
    {
        controller.bind(view, rig.model);
        rig.show(view, 1380, 730);
        controller.unwrapAllInstruments();
        rig.settle();
    }

    MasterController master;
    QvMixerView view;
    QvMixerController controller;
};

/// Measures the CPU time that an idle mixer page needs in one second. With the argument 1, the page is open. With the
/// argument 0, it isn't, for comparison.
void showAnIdlePage(benchmark::State& state)
{
    Orchestra rig;
    juce::Component nothing;
    rig.show(nothing, 1380, 730);
    const auto page = state.range() != 0 ? std::make_unique<Page>(rig) : nullptr;
    const test::RepaintCounter repaints(page ? page->view : nothing);
    for (auto _ : state)
        rig.runFor(std::chrono::seconds(1));
    state.counters["repaints"] = repaints.count;
}
BENCHMARK(showAnIdlePage)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->Iterations(3);

void changeAChannel(benchmark::State& state)
{
    Orchestra rig;
    const Page page(rig);
    const auto instrument = rig.model.instruments.at(0);
    for (auto _ : state)
        instrument->midiChannel.set(17 - instrument->midiChannel.get());
}
BENCHMARK(changeAChannel)->Unit(benchmark::kMillisecond)->Iterations(200);

void buildThePage(benchmark::State& state)
{
    Orchestra rig;
    for (auto _ : state)
    {
        const auto before = mallinfo2().uordblks;
        Page page(rig);
        state.counters["KBPerStrip"] = static_cast<double>(mallinfo2().uordblks - before) / 1024 /
                                       static_cast<double>(test::findAllIn<MixerStrip>(page.view).size());
    }
}
BENCHMARK(buildThePage)->Unit(benchmark::kMillisecond)->Iterations(5);

/// Splits four instruments into sixteen. With the argument 1, the mixer page is open, and with the argument 0, it
/// isn't. During the split, the MIDI mutex is locked, so notes have to wait. An open page must not make them wait much
/// longer.
void splitIntoSixteenInstruments(benchmark::State& state)
{
    test::MixerRig rig({.open = false});
    const auto page = state.range() != 0 ? std::make_unique<Page>(rig) : nullptr;
    const auto definition = rig.write();
    for (auto _ : state)
    {
        state.PauseTiming();
        rig.model.reset();
        while (rig.model.instruments.size() < 4)
            rig.model.loadInstrument(definition, {.ids = {"sus", "stac", "pm", "leg"}});
        rig.waitForPreloads();
        if (page)
            page->controller.unwrapAllInstruments();
        rig.settle();
        state.ResumeTiming();

        rig.model.remapWithMidiChannels();
    }
    state.counters["instruments"] = static_cast<double>(rig.model.instruments.size());
}
BENCHMARK(splitIntoSixteenInstruments)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->Iterations(10);

} // namespace
} // namespace Sampler
