#include "QvBackend/Library/testing/TestLibrary.h"

#include <benchmark/benchmark.h>

namespace Sampler
{
namespace
{

using test::named;

/// Instruments of 3 positions and 40 articulations, saved and indexed.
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

/// What the message thread of a second program does when the first has changed one instrument.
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
        // On another thread, so that this one doesn't tidy up the memory of the documents.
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
