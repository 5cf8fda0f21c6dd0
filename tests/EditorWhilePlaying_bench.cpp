// What the editor costs while 16 instruments hold 512 voices, at 48000 Hz in blocks of 256. On an idle machine:
//   openAndVisitEveryPage   no late block; playWithoutEditor shows what the machine makes late by itself
//   rest                    on every page, added_percent of a core stays under 3
//   open200Times            the heap in use is that after 20 openings, but for JUCE's cache of the last 128 texts
//                           drawn: each new figure of the CPU display takes 6 KB there until it is full

#include "QvBackend/Download/testing/ShopRig.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvFrontend/Console/QvConsoleView.h"
#include "QvFrontend/MainWindow/QvSamplerView.h"
#include "TestPages.h"
#include "testing/EditorRig.h"
#include "testing/PacedHost.h"

#include <benchmark/benchmark.h>

#include <malloc.h>

namespace juce
{
/// One turn of the stand-alone program's loop. JUCE's loop with a time limit polls, which costs more than the editor.
bool dispatchNextMessageOnSystemQueue(bool returnIfNoPendingMessages);
} // namespace juce

namespace
{

using namespace Sampler;
using namespace std::chrono_literals;

constexpr int instrumentCount = 16, keysPerInstrument = 16;
constexpr int blockFrames = 256;

/// Each instrument has a channel of its own and two positions. The store is the test service's, in the real engine.
struct Stage : test::ShopRig, test::EditorRig
{
    explicit Stage(std::int64_t latencyBuffers) : EditorRig({.open = false})
    {
        const auto paths = content::writeTestPages(folder / "content");
        model.getLibraryModel().importMicPositionFiles(paths);
        const auto definition = QvBackendFileManager::getInstance().loadInstrumentDefinition(paths);
        juce::MidiBuffer chords;
        for (int channel = 1; channel <= instrumentCount; ++channel)
        {
            model.loadInstrument(*definition);
            for (int key = 48; key < 48 + keysPerInstrument; ++key)
                chords.addEvent(juce::MidiMessage::noteOn(channel, key, 1.0f), 0);
        }
        waitForPreloads();

        model.getRenderer().latencyBufferCount.set(static_cast<std::uint32_t>(latencyBuffers));
        host.emplace(model.getRenderer(), ::blockFrames, chords);
        runFor(1s);
        host->takeTiming();
    }

    void openWebPage(const char* button)
    {
        click(button);
        if (!waitUntil([this, button] { return find<juce::Button>(button).getToggleState(); }))
            throw std::runtime_error("The web page doesn't load.");
    }

    void search(const char* text)
    {
        click("Search");
        enterText(text);
    }

    void showArticulationOptions()
    {
        model.instruments.at(0)->articulations.at(0)->select();
        click("Library");
    }

    void showConsole()
    {
        auto& view = find<QvSamplerView>();
        view.setActiveView(*view.consoleView, false);
    }

    void countBlocks(benchmark::State& state)
    {
        const auto timing = host->takeTiming();
        state.counters["late_blocks"] = timing.lateBlocks;
        state.counters["longest_block_ms"] = timing.longestBlock.count();
        state.counters["voices"] = model.getRenderer().getActiveVoiceCount();
    }

    std::optional<test::PacedHost> host;
};

struct Page
{
    const char* name;
    void (*show)(Stage&);
};

constexpr Page pages[] = {
    {"library", [](Stage& stage) { stage.showArticulationOptions(); }},
    {"performance", [](Stage& stage) { stage.click("Performance"); }},
    {"mixer", [](Stage& stage) { stage.click("Mixer"); }},
    {"options", [](Stage& stage) { stage.click("Options"); }},
    {"search", [](Stage& stage) { stage.search("test"); }},
    {"downloads", [](Stage& stage) { stage.click("downloads"); }},
    {"console", [](Stage& stage) { stage.showConsole(); }},
    {"store", [](Stage& stage) { stage.openWebPage("Store"); }},
    {"licences", [](Stage& stage) { stage.openWebPage("My Licenses"); }},
};

void playWithoutEditor(benchmark::State& state)
{
    Stage stage(state.range());
    for (auto _ : state)
        stage.runFor(5s);
    stage.countBlocks(state);
}

void openAndVisitEveryPage(benchmark::State& state)
{
    Stage stage(state.range());
    for (auto _ : state)
    {
        stage.openEditor();
        for (const Page& page : pages)
        {
            page.show(stage);
            stage.runFor(300ms);
        }
        stage.closeEditor();
    }
    stage.countBlocks(state);
}

double readSeconds(clockid_t clock)
{
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

/// Of all threads but the one that renders.
double measurePercentOfCore(test::PacedHost& host, std::chrono::milliseconds duration)
{
    const auto readUsed = [&] { return readSeconds(CLOCK_PROCESS_CPUTIME_ID) - readSeconds(host.getCpuClock()); };
    const double used = readUsed(), start = readSeconds(CLOCK_MONOTONIC);
    bool isOver = false;
    juce::Timer::callAfterDelay(static_cast<int>(duration.count()), [&] { isOver = true; });
    while (!isOver)
        juce::dispatchNextMessageOnSystemQueue(false);
    return 100 * (readUsed() - used) / (readSeconds(CLOCK_MONOTONIC) - start);
}

void rest(benchmark::State& state)
{
    const Page& page = pages[state.range()];
    Stage stage(0);
    const double closed = measurePercentOfCore(*stage.host, 3s);
    stage.openEditor();
    page.show(stage);
    stage.runFor(2s);
    for (auto _ : state)
        state.counters["added_percent"] = measurePercentOfCore(*stage.host, 5s) - closed;
    state.SetLabel(page.name);
}

/// How much of that is JUCE's, which wakes up for every frame of the display.
void restWithAnEmptyWindow(benchmark::State& state)
{
    Stage stage(0);
    const double closed = measurePercentOfCore(*stage.host, 3s);
    juce::Component nothing;
    stage.show(nothing, 1380, 840);
    for (auto _ : state)
        state.counters["added_percent"] = measurePercentOfCore(*stage.host, 5s) - closed;
}

void open200Times(benchmark::State& state)
{
    Stage stage(1);
    const auto openAndCountKilobytes = [&](int openings)
    {
        for (int opening = 0; opening < openings; ++opening)
        {
            stage.openEditor();
            for (const auto* button : {"Performance", "Mixer", "Options"})
                stage.click(button);
        }
        stage.closeEditor();
        stage.runFor(1s);
        const auto heap = mallinfo2();
        return static_cast<double>(heap.uordblks + heap.hblkhd) / 1024;
    };
    for (auto _ : state)
    {
        const double after20 = openAndCountKilobytes(20);
        state.counters["after_20_KB"] = after20;
        state.counters["grown_KB"] = openAndCountKilobytes(180) - after20;
    }
    stage.countBlocks(state);
}

void withAndWithoutLatency(benchmark::internal::Benchmark* benchmark)
{
    benchmark->ArgName("latencyBuffers")->Arg(0)->Arg(1)->Iterations(5)->Unit(benchmark::kSecond);
}

BENCHMARK(playWithoutEditor)->Apply(withAndWithoutLatency);
BENCHMARK(openAndVisitEveryPage)->Apply(withAndWithoutLatency);
BENCHMARK(rest)->DenseRange(0, std::size(pages) - 1)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(restWithAnEmptyWindow)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(open200Times)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
