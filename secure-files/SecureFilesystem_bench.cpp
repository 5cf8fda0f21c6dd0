// Measures how fast files in containers are opened and read. Only compare results from the same run. Reading from a
// container should be at least a third as fast as reading a plain file.

#include "SecureFilesystem.h"

#include "support/Files.h"
#include "testing/TestArchives.h"

#include <benchmark/benchmark.h>

#include <random>

using namespace securefilesystem;
using Filesystem = StreamingFilesystem;

namespace
{

constexpr int longSamples = 8;
constexpr int manySamples = 50'000;
constexpr std::size_t pageSize = 4096;

std::string sampleName(int number)
{
    return "Violins Sustain " + std::to_string(number) + " - CLOSE.qvsound";
}

struct Content
{
    Content()
    {
        test::ArchiveFiles files;
        for (int number = 0; number < longSamples; ++number)
        {
            files.emplace_back(sampleName(number), test::randomBytes(4'000'003, number));
            test::writeFile(folder / ("plain/" + sampleName(number)), files.back().second);
        }
        write("long", files);

        files.clear();
        for (int number = 0; number < manySamples; ++number)
            files.emplace_back(sampleName(number), test::randomBytes(200, number));
        write("unindexed", files);
        write("indexed", files);
        const auto index = test::indexRecords(folder / "indexed.qvarc", keys);
        test::writeFile(folder / "indexed.qvmeta", test::plainArchive({{"INDEX", index}}));
    }

    void write(const std::string& name, const test::ArchiveFiles& files) const
    {
        test::writeFile(folder / (name + ".qvarc"), test::sealedArchive(files, keys));
        rememberKey(folder / (name + ".qvarc"), keys.publicText());
    }

    test::TempDir folder;
    test::KeyPair keys{2048};
};

std::string samplePath(const std::string& place, int number)
{
    static const Content content;
    return content.folder / (place + "/" + sampleName(number));
}

void readPages(benchmark::State& state, const char* place)
{
    const auto file = Filesystem::OpenFile(samplePath(place, state.thread_index()));
    char page[pageSize];
    for (auto _ : state)
        if (Filesystem::Read(file, page, pageSize) < pageSize)
            Filesystem::Seek(file, 0);
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(pageSize));
}

/// Opening a file should take less than 50 microseconds.
void openOneOfMany(benchmark::State& state)
{
    std::mt19937 random(1);
    Filesystem::OpenFile(samplePath("indexed.qvarc", 0));
    for (auto _ : state)
        Filesystem::OpenFile(samplePath("indexed.qvarc", static_cast<int>(random() % manySamples)));
}

/// Opening an archive for the first time should take less than 50 ms if there is an "INDEX" file for it.
void registerArchive(benchmark::State& state, const char* place)
{
    const auto path = samplePath(place, 0);
    for (auto _ : state)
    {
        Filesystem::Purge();
        Filesystem::OpenFile(path);
    }
}

} // namespace

BENCHMARK_CAPTURE(readPages, plain, "plain")->Threads(1)->Threads(longSamples);
BENCHMARK_CAPTURE(readPages, container, "long.qvarc")->Threads(1)->Threads(longSamples);
BENCHMARK(openOneOfMany)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(registerArchive, fromIndex, "indexed.qvarc")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(registerArchive, byScanning, "unindexed.qvarc")->Unit(benchmark::kMillisecond);
