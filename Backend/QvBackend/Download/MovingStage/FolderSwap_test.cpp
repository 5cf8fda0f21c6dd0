/*
 * Runs the folder swap on real files in a temporary folder, and checks that the installed folder
 * is either the complete old version or the complete new one. The tests recreate the states that
 * an interrupted run leaves behind, and compare the joined contents of the files, such as "old" +
 * "samples" before a metadata update and "new" + "samples" after it.
 */
#include "QvBackend/Download/MovingStage/FolderSwap.h"

#include "support/Files.h"
#include "support/PowerCut.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;

// Starts after staging: `incoming` exists and `download` doesn't, which restoreOldFolder() takes
// as a swap in progress.
struct FolderSwapTest : testing::Test
{
    FolderSwapTest()
    {
        folders.download = disk / "download";
        folders.copied = disk / "copied";
        folders.own = folders.content = disk / "own";
        folders.incoming = disk / "own_new";
        folders.old = disk / "own_old";
        test::writeFile(folders.own + "/a.qvmeta", "old");
        test::writeFile(folders.own + "/a.qvarc", "samples");
        test::writeFile(folders.incoming + "/a.qvmeta", "new");
    }

    std::string read(const std::string& name) { return test::readFile(folders.own + "/" + name); }

    const test::TempDir disk;
    PackageFolders folders;
};

TEST_F(FolderSwapTest, AStopRequestNeverLeavesAnIncompleteFolder)
{
    std::stop_source stop;
    stop.request_stop();
    {
        const test::LowerLayer layer(folders.own);
        EXPECT_FALSE(FolderSwap(folders, true).replaceFolder(stop.get_token()));
        EXPECT_EQ(read("a.qvmeta") + read("a.qvarc"), "oldsamples");
    }
    // The stopped copy has left an incomplete `old`. Its entries also exist in the installed
    // folder, so none is moved back, and `old` is just deleted.
    FolderSwap(folders, true).restoreOldFolder();
    EXPECT_FALSE(fs::exists(folders.old));

    // Only copying can be stopped. Here the folders are renamed, so the stop request has no effect.
    EXPECT_TRUE(FolderSwap(folders, true).replaceFolder(stop.get_token()));
    EXPECT_EQ(read("a.qvmeta") + read("a.qvarc"), "newsamples");
}

TEST_F(FolderSwapTest, APartlyDeletedFolderIsRestoredCompletely)
{
    test::writeFile(folders.own + "/Samples/a.wav", "a");
    test::writeFile(folders.own + "/Samples/b.wav", "b");
    // Recreates an interrupted deletion after a complete copy. Samples exists in both folders, so
    // the missing file has to be found inside it.
    fs::copy(folders.own, folders.old, fs::copy_options::recursive);
    fs::remove(folders.own + "/a.qvarc");
    fs::remove(folders.own + "/Samples/a.wav");

    FolderSwap(folders, true).restoreOldFolder();
    EXPECT_EQ(read("a.qvmeta") + read("a.qvarc") + read("Samples/a.wav") + read("Samples/b.wav"), "oldsamplesab");
    EXPECT_FALSE(fs::exists(folders.old));
}

TEST_F(FolderSwapTest, LinkedSamplesAreKeptIfTheFolderCannotBeRenamed)
{
    test::writeFile(disk / "elsewhere/a.wav", "a");
    fs::create_directory_symlink(disk / "elsewhere", folders.own + "/Samples");
    const test::LowerLayer layer(folders.own);
    EXPECT_TRUE(FolderSwap(folders, true).replaceFolder({}));
    EXPECT_EQ(read("a.qvmeta") + read("Samples/a.wav"), "newa");
}

} // namespace
} // namespace Sampler
