#include "QvBackend/testing/PatchRig.h"

#include <benchmark/benchmark.h>

#include <thread>

using namespace Sampler;

namespace
{

/// 25 regions to go on with, each with a sample of its own.
std::string keyZones(const std::string& textSoFar)
{
    std::string text;
    for (int key = 40; key < 90; key += 2)
        text += " <region> sample=s" + std::to_string(textSoFar.size() + text.size()) +
                ".wav lokey=" + std::to_string(key) + " hikey=" + std::to_string(key + 1) +
                " pitch_keycenter=" + std::to_string(key) + "\n";
    return text;
}

/// 25 key zones of four layers, each with a release.
std::string makeText(int roundRobins)
{
    std::string text;
    for (int layer = 0; layer < 4; ++layer)
        for (int step = 0; step <= roundRobins; ++step)
        {
            text += "<group> lovel=" + std::to_string(32 * layer) + " hivel=" + std::to_string(32 * layer + 31);
            text += step == 0 ? " trigger=release\n"
                              : " seq_length=" + std::to_string(roundRobins) + " seq_position=" + std::to_string(step);
            text += keyZones(text);
        }
    return text;
}

/// Slow and fast playing have transitions of their own: up and down an octave, to each key zone, in two layers.
void addLegato(test::PatchRig& rig, QvPatch& patch)
{
    std::string text;
    for (const char* layer : {"hivel=63", "lovel=64"})
        for (int interval = -12; interval <= 12; interval += interval == -1 ? 2 : 1)
            text +=
                std::string("<group> ") + layer + " last_note_interval=" + std::to_string(interval) + keyZones(text);

    for (const int zone : {1, 2})
    {
        rig.addFeature(patch, zone, text);
        patch.addLegatoSpeedZone()->fromValue.set(zone == 1 ? 300.0f : 0.0f);
        const auto cell = patch.addLegatoZone();
        cell->speedZone.set(zone);
        cell->setZoneTypeIdExt(zone);
    }
    patch.setArticulationLegatoExt(true);
}

/// Three articulations at five microphones.
void addFifteenPatches(test::PatchRig& rig, const benchmark::State& state)
{
    const int regions = static_cast<int>(state.range(0));
    for (int i = 0; i < 15; ++i)
    {
        const auto patch = rig.addPatch(makeText(regions / 100 - 1));
        patch->setArticulationModWheelControlExt(true);
        patch->setArticulationXFadeExt(true);
        patch->setIsInPolyMapExt(true);
        if (state.range(1))
            addLegato(rig, *patch);
        patch->deploy();
    }
}

/// All get new zones. A block of 512 frames at 48 kHz lasts 10.7 ms.
void polyKeySwitchOfFifteenPatches(benchmark::State& state)
{
    test::PatchRig rig;
    addFifteenPatches(rig, state);

    const ScopedAsyncTriggering audioThread;
    int from = 0;
    for (auto _ : state)
    {
        from = from % 60 + 1;
        for (const auto& patch : rig.container.snapshot())
            patch->setPolyMapZoneRange({.trackingType = QvPolyMapTrackingType::CC, .from = from, .to = 100});
    }
}
BENCHMARK(polyKeySwitchOfFifteenPatches)
    ->ArgNames({"regions", "legato"})
    ->ArgsProduct({{500, 2000}, {0, 1}})
    ->Iterations(1000)
    ->Unit(benchmark::kMicrosecond);

/// What a changed option costs the message thread.
void redeployOfFifteenPatches(benchmark::State& state)
{
    test::PatchRig rig;
    addFifteenPatches(rig, state);
    for (auto _ : state)
    {
        state.PauseTiming();
        rig.listen(0.01);
        rig.engine.getMemoryManager()->deallocate();
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        state.ResumeTiming();

        for (const auto& patch : rig.container.snapshot())
            patch->redeploy();
    }
}
BENCHMARK(redeployOfFifteenPatches)
    ->ArgNames({"regions", "legato"})
    ->ArgsProduct({{500, 2000}, {0, 1}})
    ->Iterations(20)
    ->Unit(benchmark::kMillisecond);

} // namespace
