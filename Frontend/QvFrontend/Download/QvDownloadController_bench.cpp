/*
 * Measures how long it takes to bind the download page and to refresh it. Both benchmarks create
 * their library outside the timed loop, so its construction doesn't count.
 */
#include "QvFrontend/Download/QvDownloadController.h"

#include "Frontend/MasterController.h"
#include "QvBackend/Library/testing/TestLibrary.h"
#include "QvBackend/testing/TestInstance.h"
#include "QvFrontend/Toolkit/testing/Screen.h"

#include <benchmark/benchmark.h>

namespace Sampler
{
namespace
{

/// The download page with a library of a thousand installed instruments.
struct LargeLibrary : test::WithoutLibraryFiles, test::Screen, test::TestInstance
{
    LargeLibrary()
    {
        const auto collection = library.addSeries()->addCollection();
        for (int number = 0; number < 1000; ++number)
        {
            // After the loop, `last` refers to the position of the last instrument, which
            // TickDownloadPage can set to downloading.
            last = collection->addInstrument()->addMicPosition();
            last->setInstallationStatus(QvLibraryInstallationStatus::IMPORTED);
        }
        show(view, 1380, 700);
    }

    std::unique_ptr<QvDownloadController> bind()
    {
        auto controller = std::make_unique<QvDownloadController>(master, undoManager, nullptr);
        controller->bind(view, model.getDownloader(), model, library, model.getShopModel());
        return controller;
    }

    QvLibraryModel& library = model.getLibraryModel();
    QvLibraryModel::MicPosition last;
    MasterController master;
    QvDownloadView view;
};

void BindDownloadPage(benchmark::State& state)
{
    LargeLibrary rig;
    // The returned controller is destroyed at once, so the time includes its destructor.
    for (auto _ : state)
        rig.bind();
}
BENCHMARK(BindDownloadPage)->Unit(benchmark::kMicrosecond);

/// Measures one refresh of the page. The page is refreshed eight times per second.
void TickDownloadPage(benchmark::State& state)
{
    LargeLibrary rig;
    // With the argument 0, nothing is being installed, and a refresh skips the rows. With 1, a
    // single download makes it go through the series of the library.
    if (state.range() != 0)
        rig.last->setInstallationStatus(QvLibraryInstallationStatus::DOWNLOADING);
    const auto controller = rig.bind();
    for (auto _ : state)
        rig.master.timerCallback();
}
BENCHMARK(TickDownloadPage)->ArgName("downloading")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

} // namespace
} // namespace Sampler
