#include "QvBackend/Files/QvLibraryFile.h"

#include "support/Files.h"

#include <benchmark/benchmark.h>

namespace Sampler
{
namespace
{

std::shared_ptr<JSONNode> addItem(JSONNode& parent, const char* array, int number)
{
    auto item = parent.addArrayNode(array)->addArrayItemNode();
    item->setValue("id", "id" + std::to_string(number));
    item->setValue("title", "Title " + std::to_string(number));
    return item;
}

/// Adds 500 instruments, each with 3 microphone positions and 40 articulations. The file is about 7 MB in size.
void fill(QvLibraryFile& file)
{
    const auto collection = addItem(*addItem(file, "series", 0), "collections", 0);
    for (int i = 0; i < 500; ++i)
    {
        const auto instrument = addItem(*collection, "instruments", i);
        instrument->setValue("sortIndex", i);
        instrument->setValue("color", i % 80);
        for (int position = 0; position < 3; ++position)
            addItem(*instrument, "micPositions", position)->setValue("installed", true);
        for (int number = 0; number < 40; ++number)
        {
            const auto articulation = addItem(*instrument, "articulations", number);
            articulation->setValue("autoSustain", false);
            articulation->setValue("legatoActiveOnDefault", true);
        }
    }
}

void fillAndSaveLibraryFile(benchmark::State& state)
{
    const test::TempDir folder;
    for (auto _ : state)
    {
        QvLibraryFile file;
        fill(file);
        if (!file.save(folder / "Library.json"))
            state.SkipWithError("not saved");
    }
}
BENCHMARK(fillAndSaveLibraryFile)->Unit(benchmark::kMillisecond);

void loadAndValidateLibraryFile(benchmark::State& state)
{
    const test::TempDir folder;
    QvLibraryFile original;
    fill(original);
    original.save(folder / "Library.json");

    for (auto _ : state)
        if (!QvLibraryFile().load(original.getFilePath()))
            state.SkipWithError("not valid");
    state.counters["bytes"] = static_cast<double>(std::filesystem::file_size(original.getFilePath()));
}
BENCHMARK(loadAndValidateLibraryFile)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Sampler
