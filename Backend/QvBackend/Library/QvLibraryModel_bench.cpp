#include "QvBackend/Library/testing/TestLibrary.h"

#include <benchmark/benchmark.h>

namespace Sampler
{
namespace
{

using test::named;

/// Creates, saves and indexes a library. Each instrument has 3 microphone positions and 40 articulations.
struct LargeLibrary : test::TestLibrary
{
    explicit LargeLibrary(int instrumentCount = 500)
    {
        const auto collection = named(named(library.addSeries(), "Series")->addCollection(), "Collection");
        for (int number = 0; number < instrumentCount; ++number)
        {
            const auto instrument = named(collection->addInstrument(), "Vol. 2 Men's " + std::to_string(number));
            for (const auto* id : {"Close", "Tree", "Far"})
            {
                const auto position = named(instrument->addMicPosition(), id);
                position->filePath.set(content / "X.qvmeta/X.qvmf");
                position->installed.set(true);
                position->setInstallationStatus(QvLibraryInstallationStatus::IMPORTED);
            }
            for (int articulation = 0; articulation < 40; ++articulation)
                named(instrument->addArticulation(), "Articulation " + std::to_string(articulation));
        }
        library.saveToFileAndIndex();
    }
};

void largeLibrary(benchmark::State& state, void (*operation)(QvLibraryModel&))
{
    LargeLibrary large;
    for (auto _ : state)
        operation(large.library);
    if (!large.reports.messages().empty() || large.library.searchLibrary("vol").size() != 100)
        state.SkipWithError("the library failed");
}

BENCHMARK_CAPTURE(largeLibrary, save, [](auto& library) { library.saveToFile(); }) -> Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(largeLibrary, load, [](auto& library) { library.loadFromFile(); }) -> Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(largeLibrary, index, [](auto& library) { library.index(); }) -> Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(largeLibrary, search, [](auto& library) { library.searchLibrary("Vol. 2 artic"); })
    -> Unit(benchmark::kMillisecond);

/// Two programs use the same library, and the first one changes an instrument. Measures how long the message thread of
/// the second program needs to update its library.
void mergeChange(benchmark::State& state)
{
    LargeLibrary first(static_cast<int>(state.range()));
    QvLibraryModel second;
    second.readonly.set(true);
    second.loadFromFile();
    const auto changed = first.library.getAllInstruments().back();
    for (int number = 0; auto _ : state)
    {
        state.PauseTiming();
        changed->sortIndex.set(++number);
        // Read the changes on another thread, as the player does.
        std::jthread(
            [&]
            {
                first.library.saveToFile();
                second.readChanges();
            })
            .join();
        state.ResumeTiming();
        second.mergeChanges();
    }
    if (!second.getAllInstruments().back()->sortIndex.equals(changed->sortIndex.get()))
        state.SkipWithError("the change was not merged");
}
BENCHMARK(mergeChange)->Arg(500)->Arg(2000)->Iterations(20)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Sampler
