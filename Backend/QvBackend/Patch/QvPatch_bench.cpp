#include "QvBackend/testing/PatchRig.h"

#include <benchmark/benchmark.h>

#include <thread>

using namespace Sampler;

namespace
{

/// Returns 25 regions with different samples, to be added to the SFZ text `textSoFar`. The length of this text is part
/// of the sample names, so that they are unique.
std::string keyZones(const std::string& textSoFar)
{
    std::string text;
    for (int key = 40; key < 90; key += 2)
        text += " <region> sample=s" + std::to_string(textSoFar.size() + text.size()) +
                ".wav lokey=" + std::to_string(key) + " hikey=" + std::to_string(key + 1) +
                " pitch_keycenter=" + std::to_string(key) + "\n";
    return text;
}

/// Returns an SFZ text with 25 key ranges and four dynamic layers. Each layer has one set of release samples, and the
/// given number of round robins.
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

/// Adds two types of legato transitions, one for slow and one for fast notes. Each type has transitions for all
/// intervals up to an octave, upwards and downwards. For each interval, there are samples for 25 key ranges and two
/// dynamic layers.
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

/// Adds the patches of three articulations, which each have five microphone positions.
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

/// Measures how long the audio thread needs when a key switch changes the zones of all patches. For comparison, a block
/// of 512 frames at 48 kHz lasts 10.7 ms.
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

/// Measures how long the message thread is busy after the user has changed an option.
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
