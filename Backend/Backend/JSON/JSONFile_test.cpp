#include "Backend/JSON/JSONFile.h"

#include "Backend/Model/Subscription.h"
#include "Backend/Utilities/DiskWriter.h"
#include "support/FileSizeLimit.h"
#include "support/Files.h"
#include "support/PowerCut.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <random>
#include <thread>

#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;

class JSONFileTest : public testing::Test
{
protected:
    const test::TempDir folder;
    const std::string path = folder / "document.json";
    JSONFile file;
};

TEST_F(JSONFileTest, APipeOrADeviceIsNotRead)
{
    ASSERT_EQ(::mkfifo(path.c_str(), 0600), 0);
    EXPECT_FALSE(file.load(path));
    EXPECT_FALSE(file.load("/dev/zero"));
}

TEST_F(JSONFileTest, SavingReplacesTheFileAndLeavesTheUsersCopiesAlone)
{
    const std::vector<std::string> copies{path + ".new", path + ".old", path + "~", folder / ".document.json.new"};
    for (const auto& copy : copies)
        test::writeFile(copy, "the user's");
    test::writeFile(path, std::string(1000, 'x'));
    test::writeFile(folder / ".saving-document.json", "left over");
    file.setValue("a", 1);

    const test::PowerCut powerCut(folder.path());
    EXPECT_TRUE(file.save(path));
    EXPECT_TRUE(powerCut.lostFiles().empty());
    EXPECT_EQ(test::readFile(path), file.getData());
    for (const auto& copy : copies)
        EXPECT_EQ(test::readFile(copy), "the user's") << copy;
    EXPECT_EQ(std::distance(fs::directory_iterator(folder.path()), {}), std::ssize(copies) + 1);
}

TEST_F(JSONFileTest, ANameMayBeAsLongAsTheFileSystemAllows)
{
    file.setValue("a", 1);
    EXPECT_TRUE(file.save(folder / std::string(255, 'x')));
    EXPECT_EQ(std::distance(fs::directory_iterator(folder.path()), {}), 1);
}

TEST_F(JSONFileTest, AFailedSaveKeepsTheFormerFile)
{
    EXPECT_FALSE(file.save());
    EXPECT_FALSE(file.save(folder / "no/such/folder.json"));

    test::writeFile(path, "former");
    file.setValue("a", std::string(1000, 'x'));

    const bool savedOnFullDisk = (test::FileSizeLimit(100), file.save(path));
    EXPECT_FALSE(savedOnFullDisk);
    EXPECT_EQ(file.getSaveError(), "File too large");
    EXPECT_EQ(std::distance(fs::directory_iterator(folder.path()), {}), 1);

    std::stop_source waiting;
    waiting.request_stop();
    EXPECT_FALSE(file.save(path, waiting.get_token()));

    file.setValue("a.b", "below a value");
    EXPECT_FALSE(file.save(path));
    EXPECT_EQ(test::readFile(path), "former");
}

TEST_F(JSONFileTest, ALinkStaysAndItsTargetIsSaved)
{
    fs::create_directories(folder / "disk");
    const auto target = folder / "disk/target.json";
    fs::create_symlink("disk/second", path);
    fs::create_symlink("target.json", folder / "disk/second");

    for (const bool targetExists : {false, true})
    {
        file.setValue("exists", targetExists);
        EXPECT_TRUE(file.save(path));
        EXPECT_EQ(test::readFile(target), file.getData());
        EXPECT_TRUE(fs::is_symlink(path) && fs::is_symlink(folder / "disk/second"));
    }

    fs::create_symlink("ring", folder / "ring");
    EXPECT_FALSE(file.save(folder / "ring"));
    EXPECT_TRUE(fs::is_symlink(folder / "ring"));
}

TEST_F(JSONFileTest, AFileKeepsItsPermissions)
{
    for (const mode_t mode : {0640, 0666, 0600})
    {
        test::writeFile(path, "former");
        ASSERT_EQ(::chmod(path.c_str(), mode), 0);
        EXPECT_TRUE(file.save(path));
        EXPECT_EQ(fs::status(path).permissions(), fs::perms(mode));
    }
}

TEST_F(JSONFileTest, AWriteProtectedFileIsNotReplaced)
{
    test::writeFile(path, "former");
    ASSERT_EQ(::chmod(path.c_str(), 0444), 0);
    ASSERT_EQ(::chmod(folder.path().c_str(), 0777), 0);

    const pid_t saver = fork();
    ASSERT_GE(saver, 0);
    if (saver == 0)
    {
        // If root runs this test, continue as another user, because root may write to protected files.
        constexpr uid_t nobody = 65534;
        if (::geteuid() == 0 && ::setuid(nobody) != 0)
            _exit(2);
        _exit(file.save(path) || file.getSaveError() != "Permission denied" ? 1 : 0);
    }
    int status = 0;
    waitpid(saver, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(test::readFile(path), "former");
}

TEST_F(JSONFileTest, AFailedLoadKeepsTheDocument)
{
    file.setValue("a", 1);
    EXPECT_FALSE(file.load(path));
    EXPECT_FALSE(file.load(folder.path()));
    EXPECT_EQ(file.getValidationErrors().size(), 1u);
    EXPECT_TRUE(file.hasValue("a"));
}

TEST_F(JSONFileTest, LoadingWaitsForAPendingSave)
{
    file.setValue("a", 1);
    const DiskWriter instance;
    DiskWriter::add(path,
                    [&]
                    {
                        std::this_thread::sleep_for(std::chrono::milliseconds(50));
                        file.save(path);
                    });
    EXPECT_TRUE(JSONFile().load(path));
}

TEST_F(JSONFileTest, ListenersAreNotifiedOnlyIfSetFilePathChangesThePath)
{
    int notifications = 0;
    const Subscription subscription(file.filePathChanged, [&] { ++notifications; });

    file.save(path);
    file.load(path + "2");
    file.setFilePath(path + "2");
    EXPECT_EQ(notifications, 0);
    file.setFilePath(path);
    EXPECT_EQ(notifications, 1);
}

TEST_F(JSONFileTest, ThreadsThatSaveToTheSamePathDoNotDisturbEachOther)
{
    std::atomic<int> failedSaves = 0, brokenDocuments = 0;
    const auto saveAndReadBack = [&](char letter)
    {
        JSONFile own;
        own.setValue("text", std::string(9000, letter));
        for (int round = 0; round < 30; ++round)
        {
            failedSaves += !own.save(path);
            brokenDocuments += !JSONFile().load(path);
        }
    };
    {
        const std::jthread a(saveAndReadBack, 'a'), b(saveAndReadBack, 'b'), c(saveAndReadBack, 'c');
    }
    EXPECT_EQ(failedSaves, 0);
    EXPECT_EQ(brokenDocuments, 0);
}

TEST_F(JSONFileTest, TheFileIsAlwaysCompleteEvenIfTheSavingProcessIsKilled)
{
    JSONFile other;
    file.setValue("text", std::string(3000, 'a'));
    other.setValue("text", std::string(9000, 'b'));
    ASSERT_TRUE(file.save(path));

    const auto isWhole = [this, first = file.getData(), second = other.getData()]
    {
        const auto text = fs::exists(path) ? test::readFile(path) : "";
        return text == first || text == second;
    };

    std::mt19937 random(1);
    for (int round = 0; round < 200; ++round)
    {
        const pid_t saver = fork();
        ASSERT_GE(saver, 0);
        if (saver == 0)
        {
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            while (other.save(path) && file.save(path))
                continue;
            _exit(1);
        }

        // Keep reading the file while the other process saves it. If the file is incomplete at any moment, a crash at
        // this moment would leave a broken file.
        bool alwaysWhole = true;
        const auto end = std::chrono::steady_clock::now() + std::chrono::microseconds(random() % 10000);
        while (std::chrono::steady_clock::now() < end)
            alwaysWhole &= isWhole();

        int status = 0;
        kill(saver, SIGKILL);
        waitpid(saver, &status, 0);
        ASSERT_TRUE(WIFSIGNALED(status)) << "a save failed";
        ASSERT_TRUE(alwaysWhole && isWhole()) << "round " << round;
    }
}

} // namespace
} // namespace Sampler
