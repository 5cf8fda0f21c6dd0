#include "QvBackend/Library/testing/TestLibrary.h"

#include <benchmark/benchmark.h>

namespace Sampler
{
namespace
{

using test::named;

/// 500 instruments of 3 positions and 40 articulations, saved and indexed.
struct LargeLibrary : test::TestLibrary
{
    LargeLibrary()
    {
        const auto collection = named(named(library.addSeries(), "Series")->addCollection(), "Collection");
        for (int number = 0; number < 500; ++number)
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

} // namespace
} // namespace Sampler
