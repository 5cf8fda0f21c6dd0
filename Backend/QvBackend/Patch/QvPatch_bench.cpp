#include "QvBackend/testing/PatchRig.h"

#include <benchmark/benchmark.h>

#include <thread>

using namespace Sampler;

namespace
{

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
            for (int key = 40; key < 90; key += 2)
                text += " <region> sample=s" + std::to_string(text.size()) + ".wav lokey=" + std::to_string(key) +
                        " hikey=" + std::to_string(key + 1) + " pitch_keycenter=" + std::to_string(key) + "\n";
        }
    return text;
}

/// Three articulations at five microphones get new zones. A block of 512 frames at 48 kHz lasts 10.7 ms.
void polyKeySwitchOfFifteenPatches(benchmark::State& state)
{
    test::PatchRig rig;
    const int regions = static_cast<int>(state.range(0));
    for (int i = 0; i < 15; ++i)
    {
        const auto patch = rig.addPatch(makeText(regions / 100 - 1));
        patch->setArticulationModWheelControlExt(true);
        patch->setArticulationXFadeExt(true);
        patch->setIsInPolyMapExt(true);
        patch->deploy();
    }

    const ScopedAsyncTriggering audioThread;
    int from = 0;
    for (auto _ : state)
    {
        state.PauseTiming();
        rig.listen(0.01);
        rig.engine.getMemoryManager()->deallocate();
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        state.ResumeTiming();

        const RedeployBatch batch;
        from = from % 60 + 1;
        for (const auto& patch : rig.container.snapshot())
            patch->setPolyMapZoneRange({.trackingType = QvPolyMapTrackingType::CC, .from = from, .to = 100});
    }
}
BENCHMARK(polyKeySwitchOfFifteenPatches)
    ->ArgName("regions")
    ->Arg(200)
    ->Arg(500)
    ->Arg(2000)
    ->Iterations(50)
    ->Unit(benchmark::kMillisecond);

} // namespace
