// Measures how much processor time and memory the editor needs while 16 instruments play 512 voices, at 48000 Hz in
// blocks of 256 frames. These are the expected results on an idle machine:
//
// - openAndVisitEveryPage: No block is late. If there are late blocks, compare the result with playWithoutEditor.
// - rest: On every page, the editor needs less than 3 percent of a core (added_percent).
// - open200Times: After the editor was opened 20 times, the memory doesn't grow any more (grown_KB). There is one
//   exception: JUCE stores the last 128 texts that it has drawn. Each new number in the CPU display therefore needs
//   6 KB, until there are 128 texts.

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
/// Waits for one event and handles it. JUCE's function that runs the event loop for a limited time can't be used here,
/// because it uses more processor time than the editor.
bool dispatchNextMessageOnSystemQueue(bool returnIfNoPendingMessages);
} // namespace juce

namespace
{

using namespace Sampler;
using namespace std::chrono_literals;

constexpr int instrumentCount = 16, keysPerInstrument = 16;
constexpr int blockFrames = 256;

/// Each instrument has its own MIDI channel and two microphone positions. The web shop is a test server, and its pages
/// are shown in the real browser.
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

/// Returns the load of all threads except the one that renders, in percent of one core.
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

/// Shows how much of the load comes from JUCE itself, which wakes up for every frame of the display.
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
