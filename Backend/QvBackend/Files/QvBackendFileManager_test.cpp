#include "QvBackend/Files/QvBackendFileManager.h"

#include "Backend/Console/testing/ReportRecorder.h"
#include "QvBackend/Files/QvApplicationFile.h"
#include "QvBackend/Files/QvSamplerFile.h"
#include "support/ScopedHome.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;
using Files = QvBackendFileManager;

class QvBackendFileManagerTest : public testing::Test
{
protected:
    const test::ReportRecorder recorder;
    const test::ScopedHome home;
    Files& files = Files::getInstance();
};

auto throwsFileError(const std::string& title)
{
    return testing::Throws<QvFileError>(testing::Property(&QvFileError::getTitle, title));
}

TEST_F(QvBackendFileManagerTest, PathsFollowTheHomeFolder)
{
    const auto data = home / "Library/Application Support/Brenmoor/VESK Player";
    EXPECT_EQ(Files::getLibraryFilePath(), data + "/Library.json");
    EXPECT_EQ(Files::getThumbnailFilePath("a"), data + "/Content/Thumbnails/a.png");
    EXPECT_EQ(Files::getDownloadDirPath("/v/", "a", "b"), "/v/Download/a/b");
    EXPECT_EQ(Files::getContentDirPath("/v", "/a", "b..c"), "/v/Content/a/b..c");
    EXPECT_EQ(Files::getContentFilePath("/v/x.qvmf", "", "/p.sfz"), "/v/p.sfz");
    EXPECT_EQ(Files::getContentFilePath("/v/x.qvmf", "patches", "p.sfz"), "/v/patches/p.sfz");
}

TEST_F(QvBackendFileManagerTest, NamesFromTheWebServiceCannotLeaveTheirFolder)
{
    using namespace std::string_literals;
    const std::pair<std::string, std::string> names[] = {{"..", "x"}, {"a", ".."},    {"a", "../../x"}, {"", ""},
                                                         {".", "./"}, {"/../x", "y"}, {"..\0"s, "x"}};
    for (const auto& [first, second] : names)
    {
        EXPECT_THROW(Files::getDownloadDirPath("/v", first, second), QvFileError) << first << " " << second;
        EXPECT_THROW(Files::getContentDirPath("/v", first, second), QvFileError) << first << " " << second;
    }
    EXPECT_THROW(Files::getThumbnailFilePath("../x"), QvFileError);
}

TEST_F(QvBackendFileManagerTest, OnlyADotInTheLastElementMakesAnExtension)
{
    const std::pair<const char*, const char*> cases[] = {
        {"song", "song.qvs"}, {"song.qvsave", "song.qvsave"}, {"/b.c/song", "/b.c/song.qvs"}, {".hidden", ".hidden"}};
    for (const auto& [path, expected] : cases)
        EXPECT_EQ(Files::ensureProperExtension(path, "qvs"), expected);

    EXPECT_EQ(Files::getExtension("archive"), "archive");
    EXPECT_EQ(Files::getExtension("a.tar.gz"), "gz");
    EXPECT_EQ(Files::getFilename("a/dir\\file.txt"), "file.txt");
}

TEST_F(QvBackendFileManagerTest, FoldersAreCreatedWithTheirParents)
{
    Files::createDirectoryOfFileIfNotExists(home / "a/b/c/file");
    Files::createDirectoryIfNotExists(home / "d/e/");
    EXPECT_TRUE(fs::is_empty(home / "a/b/c"));
    EXPECT_TRUE(fs::is_directory(home / "d/e"));

    test::writeFile(home / "plain", "");
    EXPECT_NO_THROW(Files::createDirectoryIfNotExists(home / "plain"));
    EXPECT_THROW(Files::createDirectoryIfNotExists(home / "plain/below"), std::runtime_error);

    EXPECT_THAT([] { Files::createDirectoryIfNotExists("absent"); }, throwsFileError("Cannot create directory path."));
    EXPECT_THAT([] { Files::createDirectoryOfFileIfNotExists("absent/file"); },
                throwsFileError("Cannot create directory path of file."));
    EXPECT_THAT([] { Files::getParentPath("name"); }, throwsFileError("Cannot get parent path."));
}

TEST_F(QvBackendFileManagerTest, DeletingAFolderKeepsTheTargetsOfItsLinks)
{
    test::writeFile(home / "kept/.hidden", "x");
    test::writeFile(home / "a/b/file", "x");
    fs::create_directory_symlink(home / "kept", home / "a/b/link");

    Files::deleteFolderIfEmpty(home / "kept");
    Files::deleteFolderRecursive(home / "a/b");
    EXPECT_TRUE(fs::is_empty(home / "a"));
    Files::deleteFolderIfEmpty(home / "a");
    Files::deleteFolderRecursive(home / "a");
    Files::removeFileIfExists(home / "a");

    EXPECT_FALSE(fs::exists(home / "a"));
    EXPECT_TRUE(fs::exists(home / "kept/.hidden"));
}

TEST_F(QvBackendFileManagerTest, FailedSavesOfTheApplicationFileAreReportedOnceUntilASaveSucceeds)
{
    EXPECT_FALSE(files.loadApplicationFile()->isValid());

    const auto file = std::make_shared<QvApplicationFile>();
    const auto obstacle = Files::getApplicationDataFilePath(".saving-Application.json");
    for (const std::size_t reports : {1, 2})
    {
        fs::create_directories(obstacle);
        files.saveApplicationFile(file);
        files.saveApplicationFile(file);
        fs::remove(obstacle);
        files.saveApplicationFile(file);
        EXPECT_EQ(recorder.messages().size(), reports);
    }
    EXPECT_TRUE(files.loadApplicationFile()->isValid());
}

TEST_F(QvBackendFileManagerTest, AProjectGetsItsExtensionAndAFailedSaveIsReported)
{
    const auto file = std::make_shared<QvSamplerFile>();
    file->setValue("title", "Song");
    file->addNode("renderer");

    files.saveSamplerFile(file, home / "song").get();
    EXPECT_EQ(files.loadSamplerFile(home / "song.qvs")->getValue("title", ""), "Song");
    EXPECT_THROW(files.saveSamplerFile(file, home / "absent/song").get(), QvFileError);
    EXPECT_THAT(recorder.messages(),
                testing::ElementsAre(
                    testing::Field(&ConsoleMessage::detail, home / "absent/song.qvs: No such file or directory")));
}

} // namespace
} // namespace Sampler
