#include "QvBackend/Library/TestLibrary.h"

#include "QvBackend/User/QvUserContextModel.h"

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

    /// The folder also gets a file that isn't the player's.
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

    void deleteCollection()
    {
        const auto collection = library.tryGetCollectionWithId("strings");
        library.series.at(0)->removeCollection(collection);
        library.series.at(0)->deleteCollectionFromDisk(collection);
    }

    std::vector<std::string> whatIsLeft() const
    {
        std::vector<std::string> entries;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(content.path()))
            entries.push_back(entry.path().lexically_relative(content.path()));
        return entries;
    }

    const test::KeyPair keys;
};

TEST_F(LibraryDeletion, AForeignFolderLosesOnlyThePositionsOwnFiles)
{
    importArchives("Downloads");
    importArchives("Content/violins/other", "tree");
    import(test::micPositionText({{ "micPositionId", "plain" }}), "Downloads/Plain.qvmf");
    library.tryGetInstrumentWithId("violins")->addMicPosition();

    deleteCollection();
    EXPECT_THAT(whatIsLeft(), UnorderedElementsAre("Downloads", "Downloads/notes.txt", "Content", "Content/violins",
                                                   "Content/violins/other", "Content/violins/other/notes.txt"));
}

TEST_F(LibraryDeletion, ThePlayersOwnFoldersGoWholeAndSoDoFoldersLeftEmpty)
{
    importArchives("Content/violins/close");
    importArchives("Content/violins/tree", "tree");
    import(test::micPositionText({{ "micPositionId", "plain" }}), "Violins/Plain/Plain.qvmf");

    deleteCollection();
    EXPECT_THAT(whatIsLeft(), ElementsAre("Content"));
}

TEST_F(LibraryDeletion, NothingGoesWhileAnyInstrumentIsBeingInstalled)
{
    importArchives("Content/violins/close");
    test::named(library.tryGetCollectionWithId("strings")->addInstrument(), "Violas")
        ->addMicPosition()
        ->setInstallationStatus(QvLibraryInstallationStatus::SUGGESTED);
    const auto before = whatIsLeft();

    EXPECT_THAT([&] { deleteCollection(); }, testing::ThrowsMessage<QvFileError>(
                                                 "Unable to delete uninstalled instruments :Violas\nUnable to delete"));
    EXPECT_EQ(whatIsLeft(), before);
}

} // namespace
} // namespace Sampler
