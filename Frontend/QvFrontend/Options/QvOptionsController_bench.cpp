#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvFrontend/Options/QvOptionsView.h"
#include "QvFrontend/Toolkit/testing/RepaintCounter.h"
#include "testing/EditorRig.h"
#include "testing/PacedHost.h"

#include <benchmark/benchmark.h>

#include <malloc.h>

namespace Sampler
{
namespace
{

using Clock = std::chrono::steady_clock;

/// Makes the sample cache larger and smaller by the argument "pages" while 32 voices are playing, and counts the blocks
/// that are rendered too late. If "pages" is 0, the size stays the same, which shows how many blocks are late anyway.
void stepTheSampleCacheUnder32Voices(benchmark::State& state)
{
    test::EditorRig rig;
    rig.load();
    rig.waitForPreloads();
    auto& renderer = rig.model.getRenderer();
    renderer.latencyBufferCount.set(static_cast<std::uint32_t>(state.range(0)));
    auto& box = test::findIn<QvOptionsView>(rig.getEditor()).advancedSettingsPanel.sampleCachePageCountSpinbox;

    juce::MidiBuffer chord;
    for (int key = 48; key < 64; ++key)
        chord.addEvent(juce::MidiMessage::noteOn(1, key, 1.0f), 0);
    test::PacedHost host(renderer, rig.blockFrames, chord);
    for (double step = static_cast<double>(state.range(1)); auto _ : state)
    {
        rig.runFor(std::chrono::milliseconds(50));
        step = -step;
        const auto start = Clock::now();
        box.setValue(box.getValue() + step, juce::sendNotificationSync);
        state.SetIterationTime(std::chrono::duration<double>(Clock::now() - start).count());
    }
    rig.runFor(std::chrono::milliseconds(50));

    const auto timing = host.takeTiming();
    state.counters["voices"] = renderer.getActiveVoiceCount();
    state.counters["lateBlocks"] = timing.lateBlocks;
    state.counters["longestBlockMs"] = timing.longestBlock.count();
}
BENCHMARK(stepTheSampleCacheUnder32Voices)
    ->ArgNames({"latencyBuffers", "pages"})
    ->ArgsProduct({{0, 1}, {0, 256}})
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(20);

void tickWithTheOptionsHidden(benchmark::State& state)
{
    test::EditorRig rig;
    rig.load();
    const test::RepaintCounter repaints(test::findIn<QvOptionsView>(rig.getEditor()));
    for (auto _ : state)
        rig.tick();
    state.counters["repaints"] = repaints.count;
}
BENCHMARK(tickWithTheOptionsHidden)->Unit(benchmark::kMillisecond)->Iterations(100);

/// Opens the editor and two dialogs again and again, and measures how much memory isn't released. The second dialog is
/// still open when the editor closes.
void openTheEditorAndBothDialogs(benchmark::State& state)
{
    test::EditorRig rig;
    const auto visit = [&]
    {
        rig.openEditor();
        for (const auto* button : {"Options", "Advanced Settings"})
            rig.click(button);
        rig.answer("Close");
        rig.click("Curve");
        rig.getDialog();
    };
    for (int warmUp = 0; warmUp < 10; ++warmUp)
        visit();

    const auto before = static_cast<double>(mallinfo2().uordblks);
    for (auto _ : state)
        visit();
    state.counters["grownKB"] = (static_cast<double>(mallinfo2().uordblks) - before) / 1024;
}
BENCHMARK(openTheEditorAndBothDialogs)->Unit(benchmark::kMillisecond)->Iterations(100);

} // namespace
} // namespace Sampler
