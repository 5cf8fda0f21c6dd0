/*
 * Builds a temporary tree full of links and compares the search results with the exact list of
 * expected paths. The links lead upwards, sideways, in circles, to nothing and out of the searched
 * folder.
 */
#include "QvBackend/Files/MicPosition/MicPositionSearch.h"

#include "support/Files.h"

#include <gmock/gmock.h>

namespace
{

namespace fs = std::filesystem;
using Sampler::MicPositionSearch;
using testing::ElementsAre;

struct MicPositionSearchTest : testing::Test
{
    // A relative target is resolved from the folder that contains the link, not from `root`.
    void link(const std::string& name, const fs::path& target) const
    {
        fs::create_directories((root / name).parent_path());
        fs::create_symlink(target, root / name);
    }

    static std::vector<std::string> search(const fs::path& folder)
    {
        // Waits for the search, and copies the paths before the temporary object is gone.
        return MicPositionSearch(folder, {".qvmeta", ".qvmf"}).getPaths();
    }

    const test::TempDir drive;
    const fs::path root = drive.path();
};

TEST_F(MicPositionSearchTest, EachFileIsFoundOnceEvenIfSeveralLinksLeadToIt)
{
    for (const auto* file : {"home/b/Violin.qvmf", "home/a/Cello.qvmeta", "home/.wine/drive_c/Horn.qvmf", "home/x.txt",
                             "home/b/._Violin.qvmf", "neighbour/Other.qvmf", "disk/Harp.qvmf", "disk/deep/Lute.qvmf"})
        test::writeFile(root / file, "");
    // A folder with a matching name must not be reported as a file.
    fs::create_directories(root / "home/Folder.qvmf");

    link("home/.wine/dosdevices/c:", "../drive_c");
    link("home/.wine/dosdevices/z:", "/");
    link("home/.wine/drive_c/users/me", root / "home");
    link("home/a/up", "..");
    // Following this link would add "neighbour/Other.qvmf" to the results.
    link("home/a/further up", root);
    link("home/a/other", "../b");
    link("home/b/other", "../a");
    link("home/b/Same.qvmf", "Violin.qvmf");
    // This link and the next have no real path, so they are skipped.
    link("home/gone", "nowhere");
    link("home/round", "round");
    link("home/disk", root / "disk");
    // "home/disk" sorts first and is searched completely before this link is followed, so Lute
    // keeps the path below "home/disk".
    link("home/disk of its own", root / "disk/deep");

    const auto home = (root / "home").string();
    EXPECT_THAT(search(home),
                ElementsAre(home + "/.wine/drive_c/Horn.qvmf", home + "/a/Cello.qvmeta", home + "/b/Violin.qvmf",
                            home + "/disk/Harp.qvmf", home + "/disk/deep/Lute.qvmf"));
    EXPECT_THAT(search(root / "home/disk"), ElementsAre(home + "/disk/Harp.qvmf", home + "/disk/deep/Lute.qvmf"));
    EXPECT_THAT(search(root / "nowhere"), ElementsAre());
    // A file given as the start is returned whatever its ending.
    EXPECT_THAT(search(root / "home/x.txt"), ElementsAre(home + "/x.txt"));
}

} // namespace
