#include "QvBackend/Library/testing/TestLibrary.h"

#include "Backend/Model/Subscription.h"

#include <gmock/gmock.h>

#include <barrier>
#include <cmath>

namespace Sampler
{
namespace
{

using enum QvLibraryInstallationStatus;
using Status = QvLibraryInstallationStatus;
using test::idsOf;
using test::named;
using testing::ElementsAre;
using testing::IsEmpty;

struct LibraryTree : testing::Test, test::TestLibrary
{
    static QvLibraryModel::MicPosition addPosition(QvLibraryInstrumentModel& instrument, Status status)
    {
        const auto position = named(instrument.addMicPosition(), toInstallationStatusName(status));
        position->setInstallationStatus(status);
        return position;
    }
};

TEST(LibraryInstallationNames, AreCaseSensitiveAndUnknownNamesGiveADefaultValue)
{
    for (int value = 0; value <= 13; ++value)
        EXPECT_EQ(fromInstallationStatusName(toInstallationStatusName(Status(value))), Status(value));
    EXPECT_EQ(toInstallationStatusName(IMPORTED), "IMPORTED");
    EXPECT_EQ(toInstallationStatusName(Status(14)), "");
    EXPECT_EQ(toInstallationStatusName(Status(-1)), "");
    EXPECT_EQ(fromInstallationStatusName("imported"), SUGGESTED);
    EXPECT_EQ(fromInstallationResultName("FAILED_IMPORTING"), QvLibraryInstallationResult::FAILED_IMPORTING);
    EXPECT_EQ(fromInstallationResultName(""), QvLibraryInstallationResult::UNPROCESSED);
}

TEST_F(LibraryTree, NewPositionsAreAddedAtTheEndAndThenSorted)
{
    const auto instrument = addInstrument("violins");
    for (const int index : {1, 2, 3})
    {
        named(instrument->addMicPosition(), std::to_string(index))->sortIndex.set(index);
        instrument->sortMicPositions();
    }

    std::vector<std::size_t> added;
    const Subscription subscription(instrument->micPositions.added, [&](std::size_t index) { added.push_back(index); });
    const auto position = named(instrument->addMicPosition(), "new");

    EXPECT_THAT(added, ElementsAre(3));
    EXPECT_THAT(idsOf(instrument->micPositions.snapshot()), ElementsAre("new", "1", "2", "3"));
    EXPECT_EQ(LibraryInstrumentModelAccess::findMicrophonePositionWithId(*instrument, "2"), std::nullopt);
    instrument->tryGetMicPositionWithId("2")->setInstallationStatus(IMPORTED);
    EXPECT_EQ(LibraryInstrumentModelAccess::findMicrophonePositionWithId(*instrument, "2"), 2u);
}

TEST_F(LibraryTree, ResettingClearsTheNodesAndRemovesThemFromTheFront)
{
    const auto position = addPosition(*addInstrument("a"), IMPORTED);
    position->origin.set("shop");
    position->contentDirectoryPath.set("/kept");
    addInstrument("b");

    std::vector<std::string> events;
    const auto record = [&](const char* name)
    {
        return [&, name](std::size_t index)
        { events.push_back(name + std::to_string(index) + " of " + std::to_string(library.series.size())); };
    };
    const Subscription before(library.series.beforeRemoved, record("before "));
    const Subscription after(library.series.removed, record("removed "));
    library.reset();

    EXPECT_THAT(events, ElementsAre("before 0 of 2", "removed 0 of 1", "before 0 of 1", "removed 0 of 0"));
    EXPECT_EQ(position->origin.get(), "test");
    EXPECT_EQ(position->contentDirectoryPath.get(), "/kept");
    EXPECT_EQ(library.getInstallationStatus(), AVAILABLE);
}

TEST_F(LibraryTree, ALookupEndsAtTheFirstInstrumentWithTheId)
{
    const auto first = addInstrument("twin");
    named(addInstrument("twin")->addMicPosition(), "close");

    EXPECT_EQ(library.tryGetInstrumentWithId("twin"), first);
    EXPECT_EQ(library.tryGetInstrumentWithId("Twin"), nullptr);
    EXPECT_EQ(library.tryGetMicPositionWithKey("twin", "close"), nullptr);
}

TEST_F(LibraryTree, EachLevelShowsTheEarliestInstallationStatusBelowIt)
{
    struct Case
    {
        std::vector<Status> positions;
        Status rolledUp;
        bool downloaded, moved;
    };
    for (const auto& [positions, rolledUp, downloaded, moved] : {
             Case{{AVAILABLE}, AVAILABLE, true, true},
             Case{{AVAILABLE, IMPORTED}, IMPORTED, true, true},
             Case{{AVAILABLE, IMPORTED, INTERRUPTED}, INTERRUPTED, false, false},
             Case{{SUGGESTED, MOVED}, SUGGESTED, true, true},
             Case{{UNPACKED, DOWNLOADED}, DOWNLOADED, true, false},
         })
    {
        library.reset();
        const auto instrument = addInstrument("violins");
        for (const auto status : positions)
            addPosition(*instrument, status);

        EXPECT_EQ(instrument->getInstallationStatus(), rolledUp);
        EXPECT_EQ(library.tryGetCollectionWithId("violins")->getInstallationStatus(), rolledUp);
        EXPECT_EQ(library.getInstallationStatus(), rolledUp);
        EXPECT_EQ(instrument->hasCompletedDownloading(), downloaded);
        EXPECT_EQ(instrument->hasCompletedMoving(), moved);
    }
}

TEST_F(LibraryTree, ProgressIsTheMeanOfInstallingPositionsAndThenOfAllInstruments)
{
    const auto instrument = addInstrument("violins");
    library.tryGetCollectionWithId("violins")->addInstrument();
    addPosition(*instrument, AVAILABLE);
    addPosition(*instrument, IMPORTED)->setInstallationProgress(100);
    addPosition(*instrument, UNPACKING)->setInstallationProgress(100);
    const auto downloading = addPosition(*instrument, DOWNLOADING);

    downloading->setInstallationProgress(NAN);
    downloading->setInstallationProgress(50);

    EXPECT_EQ(instrument->getInstallationProgress(), 75);
    EXPECT_EQ(library.getInstallationProgress(), 37.5);
}

TEST_F(LibraryTree, AListenerForTheInstallationStatusMayChangeTheStatusAgain)
{
    const auto instrument = addInstrument("violins");
    const auto position = instrument->addMicPosition();
    const Subscription accept(instrument->installationStatusChanged,
                              [&] { position->setInstallationStatus(ACCEPTED); });

    position->setInstallationStatus(SUGGESTED);
    EXPECT_EQ(library.getInstallationStatus(), ACCEPTED);
}

TEST_F(LibraryTree, StatusChangesOnTwoThreadsLeaveNoOutdatedStatusInTheLibrary)
{
    const auto instrument = addInstrument("violins");
    const auto first = instrument->addMicPosition();
    const auto second = instrument->addMicPosition();

    int stale = 0;
    std::barrier roundEnd(2, [&]() noexcept { stale += library.getInstallationStatus() != IMPORTED; });
    const auto install = [&](const QvLibraryModel::MicPosition& position)
    {
        for (int round = 0; round < 2000; ++round)
        {
            for (const auto status : {DOWNLOADING, MOVING, IMPORTED})
                position->setInstallationStatus(status);
            roundEnd.arrive_and_wait();
        }
    };
    const std::jthread other(install, first);
    install(second);

    EXPECT_EQ(stale, 0);
}

TEST_F(LibraryTree, APositionCanBeUsedWhileAndAfterItsParentsAreDestroyed)
{
    for (int round = 0; round < 50; ++round)
    {
        auto shortLived = std::make_unique<QvLibraryModel>();
        const auto position = shortLived->addSeries()->addCollection()->addInstrument()->addMicPosition();
        std::jthread downloader(
            [&](const std::stop_token& stop)
            {
                for (float percent = 1; !stop.stop_requested(); ++percent)
                    position->setInstallationProgress(percent);
            });
        while (position->getInstallationProgress() == 0)
            std::this_thread::yield();

        shortLived.reset();
        position->setInstallationStatus(MOVING);
        position->onLibraryContentChanged();
    }
    EXPECT_THAT(test::findLibraryFiles(), IsEmpty());
}

TEST_F(LibraryTree, QueriesFindSuggestedAndRunningInstallations)
{
    EXPECT_EQ(library.getFirstSuggestedCollectionOnlineContentSize(), 0);
    addPosition(*addInstrument("done"), IMPORTED);
    EXPECT_FALSE(library.installationIsInProgress());

    addPosition(*addInstrument("busy"), DOWNLOADING);
    const auto offered = addInstrument("offered");
    addPosition(*offered, SUGGESTED)->onlineContentSize.set(5'000'000'000);
    addPosition(*offered, SUGGESTED)->onlineContentSize.set(1);
    addPosition(*offered, AVAILABLE)->onlineContentSize.set(20);

    EXPECT_THAT(idsOf(library.getInstallationCollections()), ElementsAre("busy", "offered"));
    EXPECT_THAT(idsOf(library.getAllInstallingInstruments()), ElementsAre("busy", "offered"));
    EXPECT_THAT(idsOf(library.getSuggestedInstallationCollections()), ElementsAre("offered"));
    EXPECT_THAT(library.getAllInstallingMicPositions(),
                ElementsAre(testing::Key("busy"), testing::Key("offered"), testing::Key("offered")));
    EXPECT_EQ(library.getFirstSuggestedCollectionOnlineContentSize(), 5'000'000'001);
}

TEST_F(LibraryTree, TheInstalledVersionIsTheLowestOfAllPositionsFromTheShop)
{
    const auto instrument = addInstrument("violins");
    const auto add = [&](const char* version, const char* origin = "shop", bool installed = true)
    {
        const auto position = instrument->addMicPosition();
        position->installedInstrumentVersion.set(version);
        position->origin.set(origin);
        position->installed.set(installed);
    };
    add("1.0b");
    add("1..2");
    add("1.99999999999");
    add("1.0", "test");
    add("1.0", "shop", false);
    EXPECT_THAT(library.getInstalledInstrumentEntries(), IsEmpty());

    for (const auto* version : {"1.10", "1.2.0", "1.3"})
        add(version);
    EXPECT_THAT(library.getInstalledInstrumentEntries(), ElementsAre(testing::FieldsAre("violins", "1.2.0")));
}

TEST_F(LibraryTree, PauseResumeAndCancelSaveTheLibraryOnlyIfTheyAffectAPosition)
{
    const auto wasSaved = [&] { return std::filesystem::remove(libraryPath); };
    const auto instrument = addInstrument("violins");
    const auto interrupted = addPosition(*instrument, INTERRUPTED);
    instrument->pauseDownloading();
    instrument->resumeDownloading();
    instrument->cancelDownloading();
    EXPECT_FALSE(wasSaved());

    const auto downloading = addPosition(*instrument, DOWNLOADING);
    instrument->pauseDownloading();
    EXPECT_TRUE(wasSaved() && downloading->downloadPausedByUser.get());

    downloading->setInstallationStatus(STOPPED);
    instrument->resumeDownloading();
    EXPECT_TRUE(wasSaved() && !downloading->downloadPausedByUser.get());

    instrument->cancelDownloading();
    EXPECT_TRUE(wasSaved() && downloading->downloadCancelRequested && !interrupted->downloadCancelRequested);
}

} // namespace
} // namespace Sampler
