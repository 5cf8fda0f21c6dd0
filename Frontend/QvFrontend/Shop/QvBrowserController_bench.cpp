#include "QvFrontend/Shop/QvBrowserController.h"

#include "Frontend/MasterController.h"
#include "QvBackend/Library/testing/TestLibrary.h"
#include "QvBackend/Shop/QvShopModel.h"
#include "QvBackend/testing/TestInstance.h"
#include "QvFrontend/Toolkit/testing/Screen.h"

#include <benchmark/benchmark.h>

namespace Sampler
{
namespace
{

/// A library with a thousand instruments from the shop. The benchmarks measure only the player itself. They don't start
/// the browser program, because the built-in address of the shop is only an example.
struct LargePurchase : test::WithoutLibraryFiles, test::Screen, test::TestInstance
{
    LargePurchase()
    {
        const auto collection = model.getLibraryModel().addSeries()->addCollection();
        for (int number = 0; number < 1000; ++number)
        {
            const auto instrument = test::named(collection->addInstrument(), "instrument" + std::to_string(number));
            for (const auto* id : {"close", "tree", "room", "far"})
            {
                const auto position = test::named(instrument->addMicPosition(), id);
                position->origin.set(QvLibraryMicPositionModel::SHOP_ORIGIN);
                position->installedInstrumentVersion.set("1.2.3");
                position->installed.set(true);
            }
        }
        bridge.bind(model, view);
    }

    const std::string store = model.getShopModel().startPageURL.get();
    MasterController master;
    QvBrowserView view;
    QvBrowserController bridge{master, nullptr};
};

void BuildForm(benchmark::State& state)
{
    LargePurchase rig;
    for (auto _ : state)
        rig.bridge.loadPage(rig.store);
}
BENCHMARK(BuildForm)->Unit(benchmark::kMillisecond);

void BuildStatus(benchmark::State& state)
{
    LargePurchase rig;
    for (auto _ : state)
        rig.view.browser.linkWasRefused({"vesk://download.update", rig.store});
}
BENCHMARK(BuildStatus)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Sampler
