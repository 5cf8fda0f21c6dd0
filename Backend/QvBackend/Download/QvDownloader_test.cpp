// Tests the downloader together with its thread.

#include "QvBackend/Download/QvDownloader.h"

#include "Backend/Model/Subscription.h"
#include "Backend/Utilities/DiskWriter.h"
#include "QvBackend/Download/QvDownloadError.h"
#include "QvBackend/Download/testing/ShopRig.h"
#include "QvBackend/testing/TestInstance.h"

#include "TestTone.h"
#include "support/SmallDisk.h"
#include "support/Wait.h"

#include <gmock/gmock.h>

#include <fstream>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;
namespace paths = service::paths;
using enum QvLibraryInstallationStatus;
using enum QvLibraryInstallationResult;
using Requests = std::vector<QvDownloader::DownloadRequest>;
using testing::IsEmpty;

// Lists "close" before "room" for each id and keeps the order of the ids: {"violin", "viola"}
// gives violin close, violin room, viola close, viola room.
Requests bothPositionsOf(const std::vector<std::string>& instrumentIds)
{
    Requests requests;
    for (const auto& id : instrumentIds)
        requests.insert(requests.end(), {{id, "close"}, {id, "room"}});
    return requests;
}

// ShopRig is a base class, so it is constructed before `instance` and destroyed after it. The
// address of the service is therefore on disk before the first model reads it, and the installed
// files are deleted when the model is already gone.
struct DownloaderTest : testing::Test, test::ShopRig
{
    // The body runs after `instance` has been created. ASSERT_TRUE would not compile in a
    // constructor, because it returns from the function on failure.
    DownloaderTest() : ShopRig(Scheme::https) { EXPECT_TRUE(test::updateLibrary()); }

    QvDownloader& downloader() { return instance->model.getDownloader(); }
    QvLibraryModel& library() { return instance->model.getLibraryModel(); }

    // The position must be in the library, because the pointer isn't checked. Status and result
    // come as a pair, so that one EXPECT_EQ can compare both.
    auto state(const std::string& instrumentId, const std::string& positionId = "close")
    {
        const auto position = library().tryGetMicPositionWithKey(instrumentId, positionId);
        return std::pair(position->getInstallationStatus(), position->installationResult.get());
    }

    // Accepts all requests for the same volume. If prepareDownloads() throws, nothing is accepted.
    void download(const Requests& requests)
    {
        downloader().prepareDownloads(requests);
        for (const auto& request : requests)
            downloader().acceptSuggestedDownload(request.instrumentId, request.micPositionId, volume.path());
    }

    // True only means that no installation is in progress, not that one has succeeded. That is why
    // the tests check the results separately.
    bool finish()
    {
        return workUntil([this] { return !library().installationIsInProgress(); });
    }

    // Declared before `instance` and so destroyed after it. The folder has to outlive the player
    // that downloads into it.
    const test::TempDir volume;
    // Optional, so that a test can end the player with reset() and start a new one with emplace(),
    // while the service and the volume stay.
    std::optional<test::TestInstance> instance{std::in_place};
};

TEST(QvDownloader, AnInstrumentIsInUseIfARegisteredInstrumentUserHasLoadedIt)
{
    struct Pianist : QvDownloader::InstrumentUser
    {
        bool isInstrumentLoaded(const std::string& instrumentId) override { return instrumentId == "piano"; }
    } user;

    QvDownloader downloader;
    // Registered twice on purpose. The single unregistration below must still make "piano" unused,
    // so registrations must not be counted.
    downloader.registerInstrumentUser(&user);
    downloader.registerInstrumentUser(&user);
    EXPECT_TRUE(downloader.isInstrumentBeingUsed("piano"));
    EXPECT_FALSE(downloader.isInstrumentBeingUsed("harp"));

    downloader.unregisterInstrumentUser(&user);
    EXPECT_FALSE(downloader.isInstrumentBeingUsed("piano"));
}

TEST(QvDownloader, SavesTheLibraryWhenAFullDiskHasFreeSpaceAgain)
{
    const auto& files = QvBackendFileManager::getInstance();
    const fs::path folder = files.getApplicationDataDirectoryPath(), filler = folder / "filler";
    test::TestInstance instance;
    const test::SmallDisk disk(folder);
    if (!disk.isMounted())
        GTEST_SKIP() << "Nothing can be mounted here.";
    // The stream doesn't throw when the space runs out, so the filler takes whatever it can get.
    std::ofstream(filler) << std::string(10'000'000, ' ');

    auto& library = instance.model.getLibraryModel();
    library.addSeries()->id.set("strings");
    library.saveToFile();
    // Wait for the pending write, because its failure is only known afterwards.
    DiskWriter::finish();
    EXPECT_TRUE(files.hasFailedToSaveLibrary());

    fs::remove(filler);
    // Nobody calls saveToFile() again here. The failed save has to be repeated without further
    // help once the filler is gone.
    EXPECT_TRUE(test::waitUntil([&] { return !files.hasFailedToSaveLibrary(); }));
    // A new model shows what is in the file. The model of `instance` would have the series even if
    // nothing had been saved.
    EXPECT_NE(QvLibraryModel().tryGetSeriesWithId("strings"), nullptr);
}

TEST_F(DownloaderTest, AcceptedDownloadsAreInstalledEvenIfNoEditorIsOpen)
{
    shopService.server.setTrouble(paths::samples, {.bytesPerSecond = 500'000});
    const auto requests = bothPositionsOf({"violin", "viola"});
    download(requests);
    ASSERT_TRUE(finish());

    // A structured binding has to name every member, so `metadataOnly` appears here although the
    // checks don't use it.
    for (const auto& [instrumentId, positionId, metadataOnly] : requests)
    {
        EXPECT_EQ(state(instrumentId, positionId), std::pair(IMPORTED, DONE));
        EXPECT_EQ(test::listFiles(volume.path() / "Content" / instrumentId / positionId).size(), 2u);
    }
    // The parent folder must still exist, because is_empty() throws if the path is missing. Only
    // the folders of the packages may be gone.
    EXPECT_TRUE(fs::is_empty(volume / "Download"));
    EXPECT_EQ(library().searchLibrary("viol").size(), 2u);
    EXPECT_TRUE(test::soundsFromLibrary(*instance, "viola"));
    EXPECT_THAT(test::getTexts(instance->reports), IsEmpty());
    for (const auto& request : shopService.server.getRequests())
        EXPECT_THAT(request.target, testing::Not(testing::HasSubstr(shopService.apiKey)));

    // The fixture has already updated the library when nothing was installed. back() picks the
    // request of this second update, which lists the new instruments.
    ASSERT_TRUE(test::updateLibrary());
    EXPECT_EQ(shopService.server.getRequests(paths::purchased).back().getField("installed_instruments"),
              "[[violin, 1.0], [viola, 1.0]]");
}

TEST_F(DownloaderTest, AnIdMayContainSpecialCharactersOfUrls)
{
    // "%22" is the escaped form of the quote that follows it. If the id were decoded once too
    // often, it would contain two quotes and no longer match. An unescaped "?" or "#" would cut
    // off the rest of the path.
    const std::string id = "b%22\"ä ?#&+";
    shopService.catalogue.addInstrument("keys", id, "Odd");
    ASSERT_TRUE(test::updateLibrary());
    download(bothPositionsOf({id}));
    ASSERT_TRUE(finish());

    EXPECT_THAT(test::getTexts(instance->reports), IsEmpty());
    ASSERT_EQ(state(id), std::pair(IMPORTED, DONE));
    EXPECT_TRUE(test::soundsFromLibrary(*instance, id));
}

TEST_F(DownloaderTest, OnlyTheFirstDecisionAboutASuggestedDownloadCounts)
{
    int notifications = 0;
    const Subscription counting(downloader().downloadsPrepared, [&] { ++notifications; });

    // "balcony" makes the whole call fail: the valid request before it isn't suggested either, and
    // nobody is notified.
    EXPECT_THROW(downloader().prepareDownloads({{"violin", "close"}, {"violin", "balcony"}}), QvDownloadError);
    EXPECT_FALSE(downloader().hasSuggestedDownloads());
    EXPECT_EQ(notifications, 0);

    downloader().prepareDownloads({{"violin", "close"}, {"violin", "close"}});
    EXPECT_TRUE(downloader().hasSuggestedDownloads());
    // One cancellation must be enough for both requests. The acceptance after it finds no
    // suggestion, so the result stays REJECTED.
    downloader().cancelSuggestedDownload("violin", "close");
    downloader().acceptSuggestedDownload("violin", "close", volume.path());
    EXPECT_EQ(state("violin"), std::pair(AVAILABLE, REJECTED));
    EXPECT_EQ(notifications, 3);

    // Holds the samples back, so that the package is still being installed when the second request
    // and the late cancellation arrive.
    shopService.server.setTrouble(paths::samples, {.holdAt = 1000});
    download({{"violin", "close"}});
    download({{"violin", "close"}});
    downloader().cancelSuggestedDownload("violin", "close");
    shopService.server.endTroubles();
    ASSERT_TRUE(finish());
    EXPECT_EQ(state("violin"), std::pair(IMPORTED, DONE));
    // A single request shows that the repeated download() hasn't started a second transfer.
    EXPECT_EQ(shopService.server.getRequests(paths::samples).size(), 1u);
}

TEST_F(DownloaderTest, ThePlayerCanQuitDuringARequestAndContinuesTheDownloadAfterARestart)
{
    for (const auto& [path, instrumentId] : {std::pair(paths::samplesAddress, "violin"), {paths::samples, "viola"}})
    {
        // Compare with the earlier count, because the run for "violin" also requests samples. In
        // the run for "viola", a check for any request at all would succeed too early.
        const auto before = shopService.server.getRequests(path).size();
        shopService.server.setTrouble(path, {.holdAt = 10});
        download(bothPositionsOf({instrumentId}));
        // Captures a copy of `path`, because some compilers can't capture a structured binding by
        // reference.
        ASSERT_TRUE(workUntil([&, path = path] { return shopService.server.getRequests(path).size() > before; }));

        // The player has to end the request immediately. If the request timed out instead, a failure would be saved in
        // the library.
        instance.reset();
        // Reads the saved library, as the player is gone. If the download were already complete,
        // the restart below would have nothing to continue.
        EXPECT_EQ(QvLibraryModel().tryGetInstrumentWithId(instrumentId)->hasCompletedDownloading(), false);
        EXPECT_THAT(test::readFile(QvBackendFileManager::getLibraryFilePath()),
                    testing::Not(testing::HasSubstr("INTERRUPTED")));

        shopService.server.endTroubles();
        // Nobody calls download() again. The new player has to find the unfinished packages in the
        // saved library.
        instance.emplace();
        ASSERT_TRUE(finish());
        EXPECT_TRUE(test::soundsFromLibrary(*instance, instrumentId));
    }
}

TEST_F(DownloaderTest, AReadonlyProcessDownloadsNothingUntilItIsPromoted)
{
    // Put the library into the state that a player leaves behind if it ends during a download.
    // This has to be saved before the library becomes readonly.
    const auto position = library().tryGetMicPositionWithKey("violin", "close");
    position->downloadDirectoryPath.set(volume / "Download/violin/close");
    position->setInstallationStatus(DOWNLOADING);
    library().saveToFile();
    library().readonly.set(true);

    QvDownloader second;
    EXPECT_TRUE(second.isReadonly());
    EXPECT_THROW(second.prepareDownload("viola", "close", false), QvDownloadError);
    // Neither the rejected request nor the unfinished "violin" in the library may have caused a
    // request.
    EXPECT_THAT(shopService.server.getRequests(paths::metadata), IsEmpty());

    // Make the library mutable first, because the stages save each change of status as soon as
    // they process packages.
    library().promoteToMutable();
    second.endReadonlyModeAndStartProcessing();
    ASSERT_TRUE(finish());
    EXPECT_EQ(state("violin"), std::pair(IMPORTED, DONE));
}

TEST_F(DownloaderTest, ManyPackagesCanBeDownloadedWhileTheLibraryChanges)
{
    std::vector<std::string> ids;
    // The number is read before the new id is added, so the ids run from "keys0" to "keys24". With
    // two positions each, that makes 50 packages.
    while (ids.size() < 25)
        shopService.catalogue.addInstrument("keys", ids.emplace_back("keys" + std::to_string(ids.size())), "Keys");
    const test::TempDir elsewhere;
    const auto imported = content::writeTestTone(elsewhere.path());
    library().maxNumberOfConcurrentDownloads.set(8);
    ASSERT_TRUE(test::updateLibrary());
    download(bothPositionsOf(ids));

    // Each round changes the library in several ways while the other packages are in progress. The
    // pause gives the download of the flute time to begin before the removals. The update at the
    // end fetches the library again for the next round.
    const auto changeLibrary = [&]
    {
        download({{"flute", "close"}});
        library().importMicPositionFiles(imported);
        std::this_thread::sleep_for(std::chrono::milliseconds(700));
        library().tryGetSeriesWithId("orchestra")->removeCollection(library().tryGetCollectionWithId("winds"));
        library().removeSeries(library().tryGetSeriesWithId("testseries"));
        EXPECT_TRUE(test::updateLibrary());
    };
    // The comma operator runs a round of changes first and then returns only the second operand.
    // updateLibrary() calls workUntil() again inside this one, with its own time limit.
    ASSERT_TRUE(workUntil([&] { return changeLibrary(), !library().installationIsInProgress(); }));

    // Only the "keys" packages are checked, because the last round may have requested the flute
    // again just before the removals.
    for (const auto& request : bothPositionsOf(ids))
        EXPECT_EQ(state(request.instrumentId, request.micPositionId), std::pair(IMPORTED, DONE));
    EXPECT_THAT(test::getTexts(instance->reports), IsEmpty());
}

} // namespace
} // namespace Sampler
