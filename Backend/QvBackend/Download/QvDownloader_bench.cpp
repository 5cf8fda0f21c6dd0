#include "QvBackend/Download/QvDownloader.h"

#include "QvBackend/Download/DownloadingStage/QvDownloaderDownloadingStage.h"
#include "QvBackend/Download/testing/ShopRig.h"
#include "QvBackend/Shop/QvOnlineLibraryContent.h"
#include "QvBackend/Shop/QvShopModel.h"

#include <benchmark/benchmark.h>
#include <juce_core/juce_core.h>

namespace Sampler
{
namespace
{

/// A local web service with a thousand instruments in addition to the usual ones.
struct LargeShop : test::ShopRig
{
    LargeShop()
    {
        for (int number = 0; number < 1000; ++number)
            shopService.catalogue.addInstrument("keys", std::to_string(number), "Keys");
        catalogue = shop.getUserOnlineLibraryContent({});
    }

    QvShopModel shop;
    std::unique_ptr<QvOnlineLibraryContent> catalogue;
};

/// Has to be the first benchmark, because it needs the built-in addresses of the web service. Their hosts end in
/// ".example" and don't exist, so requests fail at once, without using the network. The other benchmarks use `ShopRig`,
/// which replaces these addresses.
void MakeAndEndIdleDownloader(benchmark::State& state)
{
    const juce::SharedResourcePointer<QvLibraryModel> library;
    library->readonly.set(state.range() != 0);
    for (auto _ : state)
        QvDownloader downloader;
}
BENCHMARK(MakeAndEndIdleDownloader)->ArgName("readonly")->Arg(0)->Arg(1)->UseRealTime()->Unit(benchmark::kMillisecond);

void MergeThousandInstruments(benchmark::State& state)
{
    const LargeShop rig;
    QvLibraryModel library;
    for (auto _ : state)
    {
        library.reset();
        library.updateWithUserOnlineLibraryContent(*rig.catalogue);
    }
}
BENCHMARK(MergeThousandInstruments)->UseRealTime()->Unit(benchmark::kMillisecond);

void ReportProgressAmongThousandInstruments(benchmark::State& state)
{
    LargeShop rig;
    QvLibraryModel library;
    library.updateWithUserOnlineLibraryContent(*rig.catalogue);
    const QvDownloaderDownloadingStage stage({.library = library}, rig.shop);
    QvContentPackage package(library.tryGetInstrumentWithId("999"), library.tryGetMicPositionWithKey("999", "close"));
    package.micPosition->setInstallationStatus(QvLibraryInstallationStatus::DOWNLOADING);

    int step = 0;
    for (auto _ : state)
        stage.progress(package, package.samplesDownload, ++step % 100 / 100.0);
}
BENCHMARK(ReportProgressAmongThousandInstruments)->Unit(benchmark::kMicrosecond);

void TransferOneGigabyte(benchmark::State& state)
{
    constexpr std::int64_t size = 1 << 30;
    test::ShopRig rig;
    std::filesystem::resize_file(rig.shopService.catalogue.getArchivePath("violin", "close", service::samplesArchive),
                                 size);
    QvShopModel shop;
    QvLibraryModel library;
    library.updateWithUserOnlineLibraryContent(*shop.getUserOnlineLibraryContent({}));
    const auto position = library.tryGetMicPositionWithKey("violin", "close");
    position->downloadDirectoryPath.set(rig.serviceFolder / "Download/violin/close");

    QvDownloaderDownloadingStage stage({.library = library}, shop);
    for (auto _ : state)
    {
        position->setInstallationStatus(QvLibraryInstallationStatus::ACCEPTED);
        stage.addWaitingPackage(std::make_shared<QvContentPackage>(library.tryGetInstrumentWithId("violin"), position));
        if (!rig.workUntil([&] { return stage.process(), stage.removeProcessedPackage() != nullptr; }))
            state.SkipWithError("The transfer didn't end.");
    }
    state.SetBytesProcessed(state.iterations() * size);
}
BENCHMARK(TransferOneGigabyte)->Iterations(2)->UseRealTime()->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Sampler
