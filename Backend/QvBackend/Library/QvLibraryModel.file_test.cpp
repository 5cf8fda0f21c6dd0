/*
 * Checks how the library gets from "Library.json" into memory and back, using a real file at
 * `libraryPath`. Most tests write a JSON text, load it into `library`, and compare the objects or
 * the saved file with it. Where two processes are simulated, `owner` is a second model that saves
 * the same file, while `library` is read-only and takes over the changes with followFile(), or
 * with readChanges() and mergeChanges(). The last test starts two whole instances in a new
 * process.
 */
#include "QvBackend/Library/testing/TestLibrary.h"

#include "Backend/Model/Subscription.h"
#include "QvBackend/Files/QvLibraryFile.h"
#include "QvBackend/testing/TestInstance.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using enum QvLibraryInstallationStatus;
using test::idsOf;
using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using testing::SizeIs;

/// Contains all keys that the player writes, in the right order, with values that aren't the defaults. Only the last
/// instrument and the last series are different: they just have the keys that are always written.
const std::string wholeLibrary = R"({"fileFormatVersion": "1.0", "maxNumberOfConcurrentDownloads": 3,
    "retryFailedDownloadsAfterSeconds": 4, "timeoutFailedDownloadsAfterSeconds": 5,
    "micMergeClipDetectionActive": false, "useDefaultVariationCC": true, "series": [
    {"id": "one", "title": "One", "genre": "Film", "collections": [
        {"id": "strings", "title": "Strings", "subtitle": "Vol. 2", "smallThumbnailFilename": "/s.png",
         "bigThumbnailFilename": "/b.png", "thumbnailImageSignature": "f00", "genre": "Epic", "keywords": "warm",
         "developer": "Us", "studio": "Hall", "city": "Köln", "instruments": [
            {"id": "violins", "sortIndex": 2, "title": "Violins", "color": 7, "subtitle": "First", "folder": "High",
             "genre": "Solo", "keywords": "bowed", "onlineVersion": "1.3", "micPositions": [
                {"id": "close", "origin": "shop", "title": "Close", "sortIndex": 1, "filePath": "/c/X.qvmf",
                 "installed": true, "installedInstrumentVersion": "1.2", "installedContentSize": 5000000000,
                 "onlineContentSize": 6000000000, "downloadDirectoryPath": "/d", "contentDirectoryPath": "/e",
                 "installationStatus": "DOWNLOADING", "metadataOnlyInstallation": true, "downloadPausedByUser": true,
                 "firstDownloadFailureTime": 1700000000000000, "downloadToDelete": "/d"}],
             "articulations": [{"id": "sus", "title": "Sustain", "legatoActiveOnDefault": true, "autoSustain": true}],
             "polyMapPresets": [{"polyMapID": "map", "title": "Map", "insertAfterArticIdx": 0}]},
            {"id": "violas", "sortIndex": 0, "title": "Violas", "color": 0, "micPositions": [], "articulations": [],
             "polyMapPresets": []}]}]},
    {"id": "two", "title": "Two", "collections": [{"id": "none", "title": "None", "instruments": []}]}]})";

struct LibraryPersistence : testing::Test, test::TestLibrary
{
    void load(const std::string& text)
    {
        test::writeFile(libraryPath, text);
        // Calls loadFromFile() instead of tryLoadFromFile(), so that exceptions reach the test.
        library.loadFromFile();
    }

    /// Loads a library with one instrument that has these positions. Each text contains the JSON members of a position,
    /// without the title.
    auto loadPositions(const std::vector<std::string>& positions)
    {
        std::string items;
        // Turns the members "id": "a" into {"title": "T", "id": "a"}, with a comma in front of
        // each position but the first.
        for (const auto& members : positions)
            items += (items.empty() ? "" : ",") + (R"({"title": "T", )" + members + "}");
        load(R"({"series": [{"id": "s", "title": "S", "collections": [{"id": "c", "title": "C", "instruments": [
             {"id": "i", "title": "I", "sortIndex": 0, "color": 0, "articulations": "", "micPositions": [)" +
             items + "]}]}]}]}");
        // The positions are in the order of the library, which depends on their sort indexes and
        // can differ from the order of the texts.
        return library.tryGetInstrumentWithId("i")->micPositions.snapshot();
    }
};

TEST_F(LibraryPersistence, AllFieldsAreLoadedAndSavedInTheSameOrder)
{
    // This instrument isn't in the file, so loading has to remove it. Otherwise, it would show up
    // in the saved text below.
    addInstrument("replaced");
    load(wholeLibrary);
    // The size doesn't fit into 32 bits, so a narrower type on the way would be noticed.
    EXPECT_EQ(library.tryGetMicPositionWithKey("violins", "close")->installedContentSize.get(), 5'000'000'000);
    EXPECT_EQ(library.tryGetCollectionWithId("strings")->studio.get(), "Hall");
    // The status of the library comes from its only position, which is DOWNLOADING in the file.
    EXPECT_EQ(library.getInstallationStatus(), DOWNLOADING);

    library.saveToFile();
    EXPECT_EQ(test::readFile(libraryPath), JSONData(wholeLibrary).getData());
    EXPECT_TRUE(QvBackendFileManager::getInstance().loadLibraryFile()->isValid());
    // saveToFile() only keeps a copy of a damaged file, so no second file may appear here.
    EXPECT_THAT(test::findLibraryFiles(), SizeIs(1));
}

TEST_F(LibraryPersistence, MissingSettingsKeepTheirValues)
{
    load(wholeLibrary);
    // The second file contains no settings. The values 3 and true come from the first one and
    // aren't the defaults, so a reset would be noticed.
    load(R"({"series": ""})");
    EXPECT_TRUE(library.series.empty());
    EXPECT_EQ(library.maxNumberOfConcurrentDownloads.get(), 3);
    EXPECT_TRUE(library.useDefaultVariationCC.get());
}

TEST_F(LibraryPersistence, PositionsWithEqualSortIndexesKeepTheOrderOfTheFile)
{
    // "d" has no sort index and comes first. "b" and "c" both have 1 and stay in the order of the
    // file, and "a" follows with 2.
    EXPECT_THAT(idsOf(loadPositions({R"("id": "a", "sortIndex": 2)", R"("id": "b", "sortIndex": 1)",
                                     R"("id": "c", "sortIndex": 1)", R"("id": "d")"})),
                ElementsAre("d", "b", "c", "a"));
}

TEST_F(LibraryPersistence, SuggestedAndUnknownStatusesBecomeImportedOrAvailable)
{
    // With each of these names, only `installed` decides about the result.
    for (const std::string name : {"SUGGESTED", "AVAILABLE", "imported", ""})
    {
        const auto status = R"("id": "a", "installationStatus": ")" + name + '"';
        EXPECT_EQ(loadPositions({status + R"(, "installed": true)"})[0]->getInstallationStatus(), IMPORTED);
        EXPECT_EQ(loadPositions({status})[0]->getInstallationStatus(), AVAILABLE);
        // The second load has replaced the installed position by one that isn't installed, and the
        // status of the library has to follow.
        EXPECT_EQ(library.getInstallationStatus(), AVAILABLE);
    }
}

TEST_F(LibraryPersistence, AnInstalledPositionGetsItsContentFolderFromItsPath)
{
    // In the last two names, the file is inside "X.qvmeta" or "X.qvarc". The steps from there on
    // must not become part of the content folder.
    for (const std::string name : {"Violins - Close.qvmf", "X.qvmeta/X.qvmf", "X.qvarc/in/X.qvmf"})
    {
        const auto path = R"("id": "a", "filePath": "/X/Content/Strings/)" + name + '"';
        // Neither position has a sort index, so they keep this order: the installed one is at
        // index 0.
        const auto positions = loadPositions({path + R"(, "installed": true)", path});
        EXPECT_EQ(positions[0]->contentDirectoryPath.get(), "/X/Content/Strings");
        EXPECT_EQ(positions[1]->contentDirectoryPath.get(), "");
    }
}

TEST_F(LibraryPersistence, ValuesBeforeAnErrorAreKeptAndTheDamagedFileIsCopiedOnce)
{
    const std::string start = R"({"series": [{"id": "good", "title": "", "collections": []}, )";
    // The second series lacks "collections" in the first text and "title" in the other. In both
    // cases, "good" comes before the error and has already been read.
    for (const auto& text : {start + R"({"id": "s", "title": "S"}]})", start + R"({"id": "s", "collections": []}]})"})
    {
        EXPECT_THROW(load(text), InvalidJSONPathError);
        EXPECT_NE(library.tryGetSeriesWithId("good"), nullptr);

        library.saveToFile();
        // The first save has reset fileIsDamaged, so this one must not make another copy.
        library.saveToFile();
        // The detail of the report is the path of the copy.
        EXPECT_EQ(test::readFile(reports.messages().back().detail), text);
    }
    EXPECT_THAT(reports.messages(), SizeIs(2));
    // These are the library file and one copy from each of the two rounds.
    EXPECT_THAT(test::findLibraryFiles(), SizeIs(3));
}

TEST_F(LibraryPersistence, AReadOnlyLibraryIsNotSavedBeforeItHasBeenReloaded)
{
    library.readonly.set(true);
    test::writeFile(libraryPath, wholeLibrary);
    // The file already contains changes that `library` hasn't loaded, and a save would overwrite
    // them.
    EXPECT_THROW(library.saveToFile(), QvReadonlyFileError);

    int notifications = 0;
    const Subscription subscription(library.readonly, [&] { ++notifications; });
    library.promoteToMutable();
    // The flag is already false in the second call, so the listener isn't notified again.
    library.promoteToMutable();

    EXPECT_EQ(notifications, 1);
    EXPECT_THAT(idsOf(library.series.snapshot()), ElementsAre("one", "two"));
    EXPECT_THAT(reports.messages(), IsEmpty());
}

TEST_F(LibraryPersistence, AReadOnlyLibraryLoadsChangesAndKeepsItsObjectsAndMovedPaths)
{
    load(wholeLibrary);
    library.readonly.set(true);
    const auto violins = library.tryGetInstrumentWithId("violins");
    const auto close = violins->tryGetMicPositionWithId("close");
    // Simulates that this process has found the moved file, while "Library.json" still contains
    // "/c/X.qvmf".
    close->filePath.set("/found/X.qvmf");
    auto& picture = library.tryGetCollectionWithId("strings")->bigThumbnailFilename;
    picture.set("/found/b.png");
    violins->subtitle.set("Unsaved");
    // The version of the file still equals mergedVersion, so nothing is merged, and the value in
    // memory stays.
    library.followFile();
    EXPECT_EQ(violins->subtitle.get(), "Unsaved") << "though the file is as it was";

    // Only the flag of `library` is read-only. `owner` takes its own flag from
    // QvBackendFileManager and can save.
    QvLibraryModel owner;
    const auto owned = owner.tryGetInstrumentWithId("violins");
    owned->subtitle.reset();
    test::named(owned->addMicPosition(), "room")->setInstallationStatus(IMPORTED);
    owner.tryGetCollectionWithId("strings")->removeInstrument(owner.tryGetInstrumentWithId("violas"));
    owner.removeSeries(owner.series.at(1));
    owner.saveToFile();
    library.followFile();

    // Compares the pointers, because the merge has to update the existing objects instead of
    // creating new ones.
    EXPECT_EQ(library.tryGetInstrumentWithId("violins"), violins);
    EXPECT_EQ(violins->subtitle.get(), "");
    // "close" has the sort index 1 and comes after "room", though it was there before.
    EXPECT_THAT(idsOf(violins->micPositions.snapshot()), ElementsAre("room", "close"));
    EXPECT_EQ(violins->tryGetMicPositionWithId("close"), close);
    // `owner` has saved the old path unchanged, so the path that was found here stays. The content
    // folder is then derived from it and replaces "/e" from the file.
    EXPECT_EQ(close->filePath.get(), "/found/X.qvmf");
    EXPECT_EQ(close->contentDirectoryPath.get(), "/found");
    EXPECT_EQ(picture.get(), "/found/b.png");
    EXPECT_THAT(idsOf(library.getAllInstruments()), ElementsAre("violins"));
    EXPECT_THAT(idsOf(library.series.snapshot()), ElementsAre("one"));

    // promoteToMutable() loads the file once more, notices the moved position through
    // wasFileMoved(), and saves. The new model below can only know the path from the file.
    library.promoteToMutable();
    EXPECT_EQ(QvLibraryModel().tryGetMicPositionWithKey("violins", "close")->filePath.get(), "/found/X.qvmf");
}

TEST_F(LibraryPersistence, PathsAndRemovalsOfTheWritingProcessTakePrecedence)
{
    load(wholeLibrary);
    library.readonly.set(true);
    const auto close = library.tryGetMicPositionWithKey("violins", "close");
    close->filePath.set("/found/X.qvmf");
    const auto strings = library.tryGetCollectionWithId("strings");
    strings->bigThumbnailFilename.set("/found/b.png");

    QvLibraryModel owner;
    const auto owned = owner.tryGetInstrumentWithId("violins");
    // Unlike in the test above, the path in the file changes too, from "/c/X.qvmf" to
    // "/moved/X.qvmf". It then replaces the one that `library` has found.
    owned->tryGetMicPositionWithId("close")->filePath.set("/moved/X.qvmf");
    owner.tryGetCollectionWithId("strings")->bigThumbnailFilename.set("/moved/b.png");
    owner.saveToFile();
    library.followFile();
    EXPECT_EQ(close->filePath.get(), "/moved/X.qvmf");
    EXPECT_EQ(strings->bigThumbnailFilename.get(), "/moved/b.png");
    EXPECT_EQ(library.getInstallationStatus(), DOWNLOADING);

    // Removes the only position that is downloading. The merge must also update the status of the
    // library when a position disappears.
    owned->removeMicPosition(owned->micPositions.at(0));
    owner.saveToFile();
    library.followFile();
    EXPECT_EQ(library.getInstallationStatus(), AVAILABLE);
}

TEST_F(LibraryPersistence, ChangesCanBeReadAheadAndMergedLater)
{
    load(wholeLibrary);
    library.readonly.set(true);
    const auto violins = library.tryGetInstrumentWithId("violins");
    const auto close = violins->tryGetMicPositionWithId("close");

    QvLibraryModel owner;
    // "violins" already has the subtitle "First" in the file, so the first round saves the same
    // value again. Each save still creates a file with a new version, which readChanges() notices.
    for (const std::string subtitle : {"First", "Second", "Third"})
    {
        owner.tryGetInstrumentWithId(subtitle == "Third" ? "violas" : "violins")->subtitle.set(subtitle);
        owner.saveToFile();
        // Reading ahead is possible in another thread, because readChanges() only fills `reading`
        // and leaves the objects of the library alone. Joining the thread at once keeps the order
        // of the steps fixed.
        std::jthread([&] { library.readChanges(); }).join();
        // Without the file, mergeChanges() can only use what readChanges() has kept in memory.
        std::filesystem::remove(libraryPath);

        // Simulate that this process has found the file of `close` in another folder. mergeChanges() must then update
        // the content folder of `close`. This must even work in the last round, in which only another instrument has
        // changed in "Library.json".
        close->filePath.set("/" + subtitle + "/X.qvmf");
        library.mergeChanges();
        // The last round changes "violas" only, so "violins" keeps the value of the second round.
        EXPECT_EQ(violins->subtitle.get(), subtitle == "Third" ? "Second" : subtitle);
        EXPECT_EQ(close->contentDirectoryPath.get(), "/" + subtitle);
    }
    EXPECT_EQ(library.tryGetInstrumentWithId("violas")->subtitle.get(), "Third");
    EXPECT_THAT(reports.messages(), IsEmpty());
}

TEST_F(LibraryPersistence, AListenerThatSavesDuringALoadIsRefusedInsteadOfDeadlocking)
{
    // The listener runs inside loadFromFile(), in the thread that holds the model lock, so
    // lockModel() throws. EXPECT_THROW catches the exception, and the load goes on.
    const Subscription subscription(library.useDefaultVariationCC,
                                    [&] { EXPECT_THROW(library.saveToFile(), std::logic_error); });
    load(wholeLibrary);
    // The file still has the line breaks of the constant, so the refused save hasn't written
    // anything.
    EXPECT_EQ(test::readFile(libraryPath), wholeLibrary);
}

void startTwoInstancesOnDamagedFiles()
{
    // Half of the document ends in the middle of the JSON, so it can't be parsed.
    const auto half = wholeLibrary.substr(0, wholeLibrary.size() / 2);
    test::writeFile(QvBackendFileManager::getLibraryFilePath(), half);
    test::writeFile(QvBackendFileManager::getUserContextFilePath(), R"({"commanderPort": "none"})");

    const test::TestInstance first(false);
    juce::UndoManager undoManager;
    const QvSamplerModel second(undoManager, false);
    // This is checked after both instances have started. If the second one reported a file again,
    // there would be more than two messages.
    EXPECT_THAT(first.reports.messages(),
                testing::AllOf(SizeIs(2), testing::Contains(Field(&ConsoleMessage::text, "Failed to load library."))));

    // Saving replaces the damaged file and keeps its text in a copy, which makes two files. The
    // first instance must then be able to load the new one.
    second.getLibraryModel().saveToFile();
    const auto files = test::findLibraryFiles();
    ASSERT_THAT(files, SizeIs(2));
    EXPECT_EQ(test::readFile(files[0]), half);
    EXPECT_NO_THROW(first.model.getLibraryModel().loadFromFile());
}

TEST(LibraryAtStart, TwoInstancesStartWithDamagedFilesAndReportEachFileOnce)
{
    // Use a new process, because the user's settings are only loaded once in each process.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    // Failed expectations in the new process don't reach this one by themselves. The exit code
    // passes them on: it is 0 only if HasFailure() returns false.
    EXPECT_EXIT((startTwoInstancesOnDamagedFiles(), std::exit(HasFailure())), testing::ExitedWithCode(0), "");
}

} // namespace
} // namespace Sampler
