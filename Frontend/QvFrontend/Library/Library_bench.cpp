#include "Frontend/MasterController.h"
#include "QvFrontend/Library/QvLibraryController.h"
#include "QvFrontend/Library/QvLibraryView.h"
#include "QvFrontend/Library/testing/LibraryPageRig.h"
#include "QvFrontend/Search/QvSearchController.h"
#include "QvFrontend/Search/QvSearchView.h"

#include <benchmark/benchmark.h>

namespace Sampler
{
namespace
{

/// A library with 20 series, 100 collections, 1,000 instruments and 4,000 microphone positions.
struct LargeLibrary : test::LibraryPageRig
{
    LargeLibrary() : LibraryPageRig({.open = false})
    {
        for (int index = 0; index < 1000; ++index)
            add(index / 50, index / 10, index);
        library.index();
    }

    void add(int series, int collection, int number)
    {
        const auto instrument = list("Series " + std::to_string(series), "Collection " + std::to_string(collection),
                                     "Violin " + std::to_string(number));
        for (const auto* title : {"ROOM", "TREE", "FAR"})
        {
            const auto micPosition = instrument->addMicPosition();
            micPosition->title.set(title);
            micPosition->installed.set(true);
        }
        for (int index = 0; index < 10; ++index)
            instrument->addArticulation()->title.set("Articulation " + std::to_string(index));
    }
};

void rebuildThePage(benchmark::State& state)
{
    LargeLibrary rig;
    MasterController master;
    QvLibraryView view;
    QvLibraryController controller(master, rig.undoManager);
    controller.bind(view, rig.library, rig.model);
    rig.show(view, 1055, 731);
    rig.click("browseButton");
    for (auto _ : state)
        controller.updateView();
}
BENCHMARK(rebuildThePage)->Unit(benchmark::kMillisecond)->Iterations(20);

void openTheEditor(benchmark::State& state)
{
    LargeLibrary rig;
    for (auto _ : state)
        rig.openEditor();
}
BENCHMARK(openTheEditor)->Unit(benchmark::kMillisecond)->Iterations(5);

void browseTwoHundredInstruments(benchmark::State& state)
{
    LargeLibrary rig;
    for (int number = 1000; number < 1190; ++number)
        rig.add(0, 0, number);
    rig.openEditor();
    auto& button = rig.find<juce::Button>("browseButton");
    for (auto _ : state)
    {
        button.setToggleState(true, juce::sendNotificationSync);
        rig.settle();
        button.setToggleState(false, juce::sendNotificationSync);
    }
}
BENCHMARK(browseTwoHundredInstruments)->Unit(benchmark::kMillisecond)->Iterations(10);

void searchWithHundredHits(benchmark::State& state)
{
    LargeLibrary rig;
    MasterController master;
    QvSearchView view;
    QvSearchController controller(master);
    controller.bind(view, rig.model, rig.model.getShopModel());
    rig.show(view, 1055, 731);
    for (auto _ : state)
    {
        controller.performSearch("viol");
        rig.settle();
    }
}
BENCHMARK(searchWithHundredHits)->Unit(benchmark::kMillisecond)->Iterations(20);

/// The import handles one file every 50 ms. So five seconds of the result are only waiting time.
void importHundredFiles(benchmark::State& state)
{
    LargeLibrary rig;
    for (int index = 0; index < 100; ++index)
    {
        rig.tone.id = "tone" + std::to_string(index);
        test::writeFile(rig.drive / (rig.tone.id + ".qvmf"),
                        content::makeMicPositionText(rig.tone, rig.tone.micPositions[0]));
    }
    rig.openEditor();
    rig.click("ImportButton");
    for (auto _ : state)
    {
        rig.chooseFile(juce::File(rig.drive.string()));
        if (!rig.waitUntil([] { return juce::Component::getNumCurrentlyModalComponents() == 0; }))
            state.SkipWithError("The import didn't end");
    }
}
BENCHMARK(importHundredFiles)->Unit(benchmark::kMillisecond)->Iterations(1);

} // namespace
} // namespace Sampler
