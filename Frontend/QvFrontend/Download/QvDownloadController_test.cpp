/*
 * Tests the texts as plain functions, and the page itself through an editor that is connected to a
 * test shop. A typical page test suggests instruments, answers the dialog, and checks the rows on
 * the page and the state in the library. Where an intermediate state has to last long enough to be
 * seen, the server is told to slow down, hold or refuse the samples.
 */
#include "QvBackend/Download/testing/ShopRig.h"
#include "QvFrontend/Download/DownloadTexts.h"
#include "QvFrontend/Download/Instrument/RemainingTime.h"
#include "QvFrontend/Download/QvDownloadSeriesView.h"
#include "QvFrontend/Download/QvDownloadView.h"

#include "testing/EditorRig.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using namespace std::chrono_literals;
using enum QvLibraryInstallationStatus;
using enum QvLibraryInstallationResult;
using Dialog = QvSuggestedDownloadDialogView;
using testing::ElementsAre;

TEST(DownloadTexts, DiskSizesAboveAThousandGigabytesAreShownInTerabytes)
{
    // The units are powers of two, so 1001 GB are 1001 / 1024 = 0.98 TB. Exactly 1000 GB are still
    // shown in gigabytes.
    constexpr std::int64_t gigabyte = 1 << 30;
    EXPECT_EQ(describeVolume({.name = "Data", .totalCapacity = 1001 * gigabyte, .availableCapacity = 1000 * gigabyte}),
              "Data  (Space: 0.98 TB, Available: 1000.00 GB)");
}

/// Passes these percentages to estimate(), at regular intervals, and returns the last result.
std::string estimateAfter(const std::vector<float>& progress, std::chrono::seconds interval = 1s)
{
    RemainingTime remainingTime;
    RemainingTime::Clock::time_point now;
    std::string text;
    // The time is a plain variable that moves on before each call, so the test doesn't have to
    // wait.
    for (const float percent : progress)
        text = remainingTime.estimate(percent, now += interval);
    return text;
}

TEST(RemainingTime, IsEstimatedFromTheRecentProgress)
{
    EXPECT_EQ(estimateAfter({10}), "---");
    // The speed is 2 per cent per second, and 90 per cent are left.
    EXPECT_EQ(estimateAfter({8, 10}), "00:45 remaining");
    EXPECT_EQ(estimateAfter({8, 10, 10}), "01:30 remaining");
    EXPECT_EQ(estimateAfter({90, 100}), "00:00 remaining");
    // Steps of 1/64 are exact in binary, so no rounding error can change the seconds. At 1/64 per
    // cent per second, the remaining 3725/64 per cent take 3725 seconds.
    EXPECT_EQ(estimateAfter({100 - 3726 / 64.0f, 100 - 3725 / 64.0f}), "1:02:05 remaining");
    // At this speed, the rest would take about 1e13 seconds, which is more than an int can hold.
    EXPECT_EQ(estimateAfter({0, 1e-9f}, 100s), "---");

    // If the progress falls, the download has started again. The estimate then ignores the earlier progress.
    EXPECT_EQ(estimateAfter({0, 50, 8, 8}), "---");
    // The value that falls to 0 only resets the estimate and isn't kept. So 8 is the first sample,
    // and 10 gives a speed of 2 per cent per second.
    EXPECT_EQ(estimateAfter({0, 50, 0, 8, 10}), "00:45 remaining");

    // The first step gains 50 per cent, and 15 steps without progress follow. They fill the window
    // and push the first step out, which leaves a speed of zero.
    std::vector<float> stalled(17, 50);
    stalled.front() = 0;
    EXPECT_EQ(estimateAfter(stalled), "---");
}

struct DownloadPageTest : testing::Test, test::ShopRig, test::EditorRig
{
    DownloadPageTest() : ShopRig(Scheme::https) { EXPECT_TRUE(test::updateLibrary()); }

    void suggest(const std::vector<std::string>& instrumentIds)
    {
        std::vector<QvDownloader::DownloadRequest> requests;
        // Each instrument is requested with both of its microphone positions.
        for (const auto& id : instrumentIds)
            requests.insert(requests.end(), {{id, "close"}, {id, "room"}});
        model.getDownloader().prepareDownloads(requests);
        tick();
    }

    auto state(const std::string& instrumentId)
    {
        // Looks at one position only. This is enough, because an answer in the dialog covers all
        // suggested positions of a collection.
        const auto position = shopLibrary.tryGetMicPositionWithKey(instrumentId, "room");
        return std::pair(position->getInstallationStatus(), position->installationResult.get());
    }

    // The heights reveal how many rows a collection has: 191 means one or two instruments, and 239
    // means three.
    std::vector<int> getCollectionHeights()
    {
        std::vector<int> heights;
        for (const auto& series : find<QvDownloadView>().seriesViews)
            for (const auto& collection : series->collectionViews)
                heights.push_back(collection->getHeight());
        return heights;
    }

    /// Chooses the volume with the test's home folder, and starts the download. Tests must not write to the other disks
    /// of the machine.
    void startDownloadToHomeFolder()
    {
        const auto volumes = QvBackendFileManager::getContentDeliveryVolumes();
        // The dialog lists the volumes in the same order, so the position in this list is also the
        // index in the box.
        const auto home = std::ranges::find(volumes, QvBackendFileManager::getSystemVolumeBaseDirPath(),
                                            &QvContentDeliveryVolume::contentFolder);
        find<Dialog>().volumeBox.setSelectedItemIndex(static_cast<int>(home - volumes.begin()));
        answer("Start Download");
    }

    bool waitForNoRows()
    {
        return waitUntil([this] { return !isShowing<QvDownloadInstrumentView>(); }, 5min);
    }

    QvLibraryModel& shopLibrary = model.getLibraryModel();
};

TEST_F(DownloadPageTest, StartDownloadInstallsTheSuggestedInstruments)
{
    shopService.server.setTrouble(service::paths::samples, {.bytesPerSecond = 2000});
    suggest({"violin", "viola"});
    EXPECT_EQ(find<Dialog>().instrumentNames, "Violin\n+1 others");
    saveScreenshot("downloads-dialog");

    startDownloadToHomeFolder();
    EXPECT_FALSE(isShowing<Dialog>());
    const auto& row = find<QvDownloadInstrumentView>();
    // The first reading gives no estimate, so the text appears only after some progress has been
    // made.
    ASSERT_TRUE(waitUntil([&] { return row.getStatusText().endsWith(" remaining"); }));
    EXPECT_FALSE(isShowing<QvLabel>("Hint"));
    saveScreenshot("downloads-running");

    shopService.server.endTroubles();
    ASSERT_TRUE(waitForNoRows());
    EXPECT_TRUE(isShowing<QvLabel>("Hint"));
    EXPECT_EQ(state("violin"), std::pair(IMPORTED, DONE));
    EXPECT_TRUE(test::soundsFromLibrary(*this, "viola"));
    EXPECT_THAT(test::getTexts(reports), testing::IsEmpty());

    // An update is installed in the same folder as before, so the user can't choose a disk volume.
    model.getDownloader().prepareDownload("viola", "room", true);
    EXPECT_FALSE(find<Dialog>().volumeBox.isVisible());
    EXPECT_TRUE(find<Dialog>().installedDirectories.endsWith("/Content/viola/room"));
    saveScreenshot("downloads-update");

    // An update doesn't start if files of the installed instrument are missing. The user has to find them first.
    std::filesystem::remove_all(find<Dialog>().installedDirectories.toStdString());
    answer("Start Download");
    // The instrument was installed before, so it stays IMPORTED. Only the result shows that the
    // update was rejected.
    EXPECT_EQ(state("viola"), std::pair(IMPORTED, REJECTED));
    EXPECT_FALSE(model.missingFilesOfLastCheck.get().isEmpty());
}

TEST_F(DownloadPageTest, AFailingDownloadSaysWhyAndWhenItIsTriedAgain)
{
    shopService.server.setTrouble(service::paths::samples, {.status = 503});
    suggest({"violin"});
    startDownloadToHomeFolder();
    const auto& row = find<QvDownloadInstrumentView>();
    // The end of the text is left out, because it depends on the time of day.
    ASSERT_TRUE(waitUntil([&] { return row.getStatusText().startsWith("Server error 503. Next attempt at "); }));
    saveScreenshot("downloads-failing");
}

TEST_F(DownloadPageTest, TheDialogAsksAboutOneCollectionAfterTheOther)
{
    shopService.server.setTrouble(service::paths::samples, {.holdAt = 200'000});
    suggest({"violin", "viola", "cello", "flute", "oboe", "celesta"});
    // The three string instruments need 39 + 4 * 50 = 239. The other collections have two
    // instruments and one, and get the minimum height.
    EXPECT_THAT(getCollectionHeights(), ElementsAre(239, 191, 191));
    saveScreenshot("downloads-full");

    // Clears the selection. Without a volume, the download can't start, and the dialog has to ask
    // about the same collection again.
    find<Dialog>().volumeBox.setSelectedId(0);
    answer("Start Download");
    EXPECT_EQ(find<Dialog>().collectionTitle, "Sine Strings");
    EXPECT_EQ(state("violin").first, SUGGESTED);

    startDownloadToHomeFolder();
    EXPECT_EQ(find<Dialog>().collectionTitle, "Sine Winds");
    answer("Cancel");
    EXPECT_EQ(find<Dialog>().instrumentNames, "Celesta");
    EXPECT_EQ(state("oboe"), std::pair(AVAILABLE, REJECTED));
    // The box is filled again for each collection, so the volumes would pile up if it weren't
    // cleared first.
    EXPECT_EQ(find<Dialog>().volumeBox.getNumItems(), std::ssize(QvBackendFileManager::getContentDeliveryVolumes()));
    startDownloadToHomeFolder();
    tick();
    // The cancelled wind instruments have lost their rows.
    EXPECT_THAT(getCollectionHeights(), ElementsAre(239, 191));

    ASSERT_TRUE(waitUntil([&] { return state("violin").first == DOWNLOADING; }));
    click(findAll<QvDownloadInstrumentView>().front()->cancelButton);
    // Four rows were left, three for the strings and one for the Celesta.
    ASSERT_TRUE(waitUntil([&] { return findAll<QvDownloadInstrumentView>().size() == 3; }));
    EXPECT_EQ(state("violin"), std::pair(AVAILABLE, CANCELLED_BY_USER));
    EXPECT_THAT(getCollectionHeights(), ElementsAre(191, 191));
}

TEST_F(DownloadPageTest, ADismissedDialogBlocksNothingAndReappearsWhenItsPageIsOpened)
{
    suggest({"violin"});
    // Closes the dialog without an answer, so the instruments remain suggested.
    pressKey(juce::KeyPress::escapeKey);
    EXPECT_FALSE(isShowing<Dialog>());

    click("Library");
    // Something is now being installed, so the refreshes have work to do while the page is hidden.
    // They must not bring the dialog back.
    shopLibrary.tryGetMicPositionWithKey("celesta", "close")->setInstallationStatus(UNPACKING);
    resizeEditor(1400, 850);
    tick();
    EXPECT_EQ(juce::Component::getNumCurrentlyModalComponents(), 0);

    click("downloads");
    EXPECT_TRUE(isShowing<Dialog>());
    EXPECT_EQ(findAll<QvDownloadInstrumentView>().back()->getStatusText(), "UNPACKING");

    // Takes the suggestion away while the dialog is open. The next refresh has to notice this and
    // close the dialog.
    shopLibrary.removeSeries(shopLibrary.tryGetSeriesWithId("orchestra"));
    tick();
    EXPECT_FALSE(isShowing<Dialog>());
    EXPECT_THAT(getCollectionHeights(), ElementsAre(191));
}

TEST_F(DownloadPageTest, ASuggestedDownloadCanStillBeCancelledInANewEditor)
{
    suggest({"violin"});
    openEditor();
    // bind() has already prepared the dialog in the new editor, but it must not block the other
    // pages.
    EXPECT_EQ(juce::Component::getNumCurrentlyModalComponents(), 0);

    click("downloads");
    ASSERT_TRUE(isShowing<Dialog>());
    answer("Cancel");
    EXPECT_EQ(state("violin"), std::pair(AVAILABLE, REJECTED));
}

TEST_F(DownloadPageTest, ASuggestedDownloadCanBeCancelledInAnyOpenEditor)
{
    test::EditorRig second;
    for (auto* editor : {static_cast<test::EditorRig*>(this), &second})
    {
        // Suggested anew in each round, because the answer in the first editor has settled the
        // earlier suggestion.
        suggest({"violin"});
        editor->click(test::findIn<Dialog>(editor->getEditor()).cancelButton);
        EXPECT_EQ(state("violin"), std::pair(AVAILABLE, REJECTED));
        // The dialog is open in both editors, so an answer in one of them has to close the other
        // one too.
        EXPECT_EQ(juce::Component::getNumCurrentlyModalComponents(), 0);
    }
}

} // namespace
} // namespace Sampler
