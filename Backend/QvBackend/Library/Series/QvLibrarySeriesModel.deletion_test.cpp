#include "QvBackend/Library/testing/TestLibrary.h"

#include "QvBackend/Library/ContentDeletion.h"
#include "QvBackend/User/QvUserContextModel.h"

#include "Drives.h"
#include "support/SleepingDrive.h"
#include "support/Wait.h"
#include "testing/TestArchives.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using testing::ElementsAre;
using testing::UnorderedElementsAre;

struct LibraryDeletion : testing::Test, test::TestLibrary
{
    LibraryDeletion()
    {
        JSONFile user;
        user.setValue("apiKey", "a");
        user.setValue("contentKey", keys.publicText());
        user.save(QvBackendFileManager::getUserContextFilePath());
        QvUserContextModel::getInstance().loadFromFile();
    }

    /// Writes the archives of a position into a folder, and imports them. Also adds an unrelated file, "notes.txt". It
    /// must only be deleted if the player has created this folder for the position.
    void importArchives(const std::string& folder, const std::string& positionId = "close")
    {
        const auto text = test::micPositionText({{"micPositionId", positionId}});
        test::writeFile(content / (folder + "/X.qvmeta"), test::sealedArchive({{"X.qvmf", text}}, keys));
        test::writeFile(content / (folder + "/X.qvarc"), "samples");
        test::writeFile(content / (folder + "/notes.txt"), "mine");

        const auto file =
            QvBackendFileManager::getInstance().loadMicPositionFile(content / (folder + "/X.qvmeta/X.qvmf"));
        ASSERT_TRUE(file->isValid());
        library.importMicPositionFile(*file, true);
    }

    auto deleteCollection()
    {
        return library.series.at(0)->deleteCollectionFromDisk(library.tryGetCollectionWithId("strings"));
    }

    std::vector<std::string> listRemainingEntries() const
    {
        std::vector<std::string> entries;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(content.path()))
            entries.push_back(entry.path().lexically_relative(content.path()));
        return entries;
    }

    std::vector<std::string> listRemainingFiles() const
    {
        auto left = listRemainingEntries();
        std::erase_if(left, [&](const auto& entry) { return std::filesystem::is_directory(content / entry); });
        return left;
    }

    const test::KeyPair keys;
    const std::string ownFolders = "Brenmoor/VESK Player/Content/violins";
};

TEST_F(LibraryDeletion, OnlyFilesOfThePositionAreDeletedFromFoldersThatThePlayerDidNotCreate)
{
    importArchives("Downloads");
    importArchives(ownFolders + "/other", "tree");
    // This folder looks like one of the player's own folders, but the user has created it. So the other files in it
    // must be kept.
    importArchives("Content/violins/room", "room");
    import(test::micPositionText({{ "micPositionId", "plain" }}), "Downloads/Plain.qvmf");
    library.tryGetInstrumentWithId("violins")->addMicPosition();

    deleteCollection();
    EXPECT_THAT(listRemainingFiles(), UnorderedElementsAre("Downloads/notes.txt", "Content/violins/room/notes.txt",
                                                           ownFolders + "/other/notes.txt"));
}

TEST_F(LibraryDeletion, ThePlayersOwnFoldersAndEmptyFoldersAreDeleted)
{
    importArchives(ownFolders + "/close");
    importArchives(ownFolders + "/tree", "tree");
    import(test::micPositionText({{ "micPositionId", "plain" }}), "Violins/Plain/Plain.qvmf");

    deleteCollection();
    EXPECT_THAT(listRemainingEntries(),
                ElementsAre("Brenmoor", "Brenmoor/VESK Player", "Brenmoor/VESK Player/Content"));
}

TEST_F(LibraryDeletion, UserFoldersInsideThePlayersFoldersAreNotDeleted)
{
    std::vector<std::string> staying;
    for (const std::string folder : {"Room.qvmeta copy", "Room.qvmeta"})
    {
        staying.push_back(ownFolders + "/close/" + folder + "/song.wav");
        test::writeFile(content / staying.back(), "mine");
        import(test::micPositionText(), ownFolders + "/close/" + folder + "/Room.qvmf");
        deleteCollection();
        EXPECT_THAT(listRemainingFiles(), testing::UnorderedElementsAreArray(staying)) << folder;
    }
}

TEST_F(LibraryDeletion, FilesStayIfTheirDriveStopsRespondingDuringTheDeletion)
{
    importArchives("far");
    test::SleepingDrive drive(content / "far");
    if (!drive.isMounted())
        GTEST_SKIP() << "Nothing can be mounted here.";

    const auto stopDrive = [&](const std::string& file)
    {
        EXPECT_TRUE(isDriveThere(file));
        drive.fallAsleep();
    };
    const auto undeleted =
        library.series.at(0)->deleteCollectionFromDisk(library.tryGetCollectionWithId("strings"), {}, stopDrive);
    drive.wakeUp();
    EXPECT_THAT(undeleted, ElementsAre(testing::Pair(testing::_, driveProblem)));
    EXPECT_TRUE(test::waitUntil([&] { return isDriveThere(content / "far"); }));
    // "X.qvmeta" may be missing, because the drive may already have received the command to delete it.
    EXPECT_THAT(listRemainingFiles(), testing::IsSupersetOf({"far/X.qvarc", "far/notes.txt"}));
}

TEST_F(LibraryDeletion, NothingIsDeletedWhileAnInstrumentIsBeingInstalled)
{
    importArchives(ownFolders + "/close");
    test::named(library.tryGetCollectionWithId("strings")->addInstrument(), "Violas")
        ->addMicPosition()
        ->setInstallationStatus(QvLibraryInstallationStatus::SUGGESTED);
    const auto before = listRemainingEntries();

    EXPECT_THAT([&] { deleteCollection(); }, testing::ThrowsMessage<QvFileError>(
                                                 "Unable to delete uninstalled instruments :Violas\nUnable to delete"));
    EXPECT_EQ(listRemainingEntries(), before);
}

TEST_F(LibraryDeletion, ABackslashInAFolderNameDoesNotLeadToAnotherFolder)
{
    std::vector<std::string> staying{"mine/old/X.qvmeta", "mine/old/X.qvarc", "new/" + ownFolders + "/tree/song.wav"};
    for (const auto& file : staying)
        test::writeFile(content / file, "somebody else's");
    const std::string folders[] = {R"(mine\old)", R"(new\)" + ownFolders + "/tree"};
    importArchives(folders[0]);
    importArchives(folders[1], "tree");
    for (const auto& folder : folders)
        staying.push_back(folder + "/notes.txt");

    EXPECT_THAT(deleteMicPositionArchives(content / (folders[0] + "/X.qvmeta/X.qvmf")), testing::IsEmpty());
    deleteCollection();
    EXPECT_THAT(listRemainingFiles(), testing::UnorderedElementsAreArray(staying));
}

TEST_F(LibraryDeletion, OtherFilesAreDeletedIfOneIsMissingOrDamaged)
{
    importArchives(ownFolders + "/close");
    importArchives(ownFolders + "/tree", "tree");
    std::filesystem::remove(content / (ownFolders + "/close/X.qvmeta"));
    test::writeFile(content / (ownFolders + "/tree/X.qvmeta"), "damaged");

    deleteCollection();
    EXPECT_THAT(listRemainingFiles(), testing::IsEmpty());
}

TEST_F(LibraryDeletion, OtherFilesAreDeletedIfOneCannotBeDeleted)
{
    importArchives(ownFolders + "/close");
    importArchives(ownFolders + "/tree", "tree");
    const auto stuck = library.tryGetMicPositionWithKey("violins", "close");
    stuck->filePath.set(test::undeletableFile);

    EXPECT_THAT(deleteCollection(), ElementsAre(testing::Pair(stuck, testing::HasSubstr("not permitted"))));
    EXPECT_FALSE(std::filesystem::exists(content / (ownFolders + "/tree")));
}

TEST_F(LibraryDeletion, DeletingAPositionRemovesItsArchivesAndEmptyFolders)
{
    for (const auto* file : {"My.qvmeta copies/X.qvmeta", "My.qvmeta copies/X.qvarc", "My.qvmeta copies/.hidden",
                             "My.qvarc", "Lib/A/Tuba.qvmeta", "Lib/A/Tuba.qvarc", "Plain.qvmf", "Plain.qvarc"})
        test::writeFile(content / file, "bytes");

    for (const auto* path : {"My.qvmeta copies/X.qvmeta/X.qvmf", "Lib/A/Tuba", "Plain.qvmf"})
        EXPECT_THAT(deleteMicPositionArchives(content / path), testing::IsEmpty());
    EXPECT_THAT(listRemainingEntries(), UnorderedElementsAre("My.qvmeta copies", "My.qvmeta copies/.hidden", "My.qvarc",
                                                             "Plain.qvmf", "Plain.qvarc"));
}

TEST_F(LibraryDeletion, ArchivesThatCannotBeDeletedAreReturned)
{
    test::writeFile(content / "X.qvmeta", "bytes");
    test::writeFile(content / "X.qvarc/in the way", "bytes");
    EXPECT_THAT(deleteMicPositionArchives(content / "X.qvmeta/X.qvmf"), ElementsAre(content / "X.qvarc"));
}

} // namespace
} // namespace Sampler
