#include "QvBackend/testing/PreloadRig.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

namespace
{

double heapBytesInUse()
{
    const auto heap = mallinfo2();
    return static_cast<double>(heap.uordblks + heap.hblkhd);
}

/// The milliseconds of the slowest block.
double renderUntilAllIsReleased(test::PreloadRig& rig)
{
    std::chrono::duration<double, std::milli> longest{};
    test::waitUntil(
        [&]
        {
            const auto start = std::chrono::steady_clock::now();
            rig.engine.render(64, 64);
            const bool isReleased = rig.getPreloadedBytes() == 0;
            longest = std::max<decltype(longest)>(longest, std::chrono::steady_clock::now() - start);
            return isReleased;
        });
    return longest.count();
}

/// The growth of the heap over the pages that the sections need; it should stay below 1.1.
void MemoryOf10000PreloadedSections(benchmark::State& state)
{
    constexpr int sectionCount = 10000;
    constexpr double framesPerPage = 1024, bytesPerFrame = 2 * sizeof(float), rate = 48000;

    for (auto _ : state)
    {
        test::PreloadRig rig;
        const auto& folder = rig.engine.folder;
        test::writeWave(folder / "tone", test::sine({.channels = 2, .sampleRate = 48000}), 16);
        std::string text;
        for (int index = 0; index < sectionCount; ++index)
        {
            const auto file = std::to_string(index) + ".wave";
            std::filesystem::create_hard_link(folder / "tone", folder / file);
            text += "<region> key=60 sample=" + file + "\n";
        }
        const auto patch = rig.addPatch(text);

        const double before = heapBytesInUse();
        patch->deploy();
        if (!rig.waitForPreloads())
            state.SkipWithError("The preload didn't end.");

        const double pages = std::ceil(rig.preloader->preloadTime.get() * rate / framesPerPage);
        const double computed = sectionCount * pages * framesPerPage * bytesPerFrame;
        state.counters["computedMiB"] = computed / (1 << 20);
        state.counters["reportedRatio"] = static_cast<double>(rig.getPreloadedBytes()) / computed;
        state.counters["heapRatio"] = (heapBytesInUse() - before) / computed;

        rig.patches.removePatch(patch);
        state.counters["longestRenderMsDuringRelease"] = renderUntilAllIsReleased(rig);
    }
}
BENCHMARK(MemoryOf10000PreloadedSections)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
