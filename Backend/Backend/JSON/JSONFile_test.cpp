#include "Backend/JSON/JSONFile.h"

#include "Backend/Model/Subscription.h"
#include "support/Files.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <random>
#include <thread>

#include <sys/prctl.h>
#include <sys/resource.h>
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

TEST_F(JSONFileTest, SavingReplacesTheFileAndClearsUpLeftovers)
{
    for (const auto* suffix : {"", ".new", ".old"})
        test::writeFile(path + suffix, std::string(1000, 'x'));
    file.setValue("a", 1);

    EXPECT_TRUE(file.save(path));
    EXPECT_EQ(test::readFile(path), file.getData());
    EXPECT_EQ(std::distance(fs::directory_iterator(folder.path()), {}), 1);
}

TEST_F(JSONFileTest, AFailedSaveKeepsTheFormerFile)
{
    EXPECT_FALSE(file.save());
    EXPECT_FALSE(file.save(folder / "no/such/folder.json"));

    test::writeFile(path, "former");
    file.setValue("a", std::string(1000, 'x'));

    // A limit on file sizes stands in for a full disk.
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    const rlimit small{100, limit.rlim_max};
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    const bool savedOnFullDisk = file.save(path);
    setrlimit(RLIMIT_FSIZE, &limit);
    std::signal(SIGXFSZ, handler);
    EXPECT_FALSE(savedOnFullDisk);

    file.setValue("a.b", "below a value");
    EXPECT_FALSE(file.save(path));
    EXPECT_EQ(test::readFile(path), "former");
}

TEST_F(JSONFileTest, LoadingWhatCannotBeReadKeepsTheDocument)
{
    file.setValue("a", 1);
    EXPECT_FALSE(file.load(path));
    EXPECT_FALSE(file.load(folder.path()));
    EXPECT_EQ(file.getValidationErrors().size(), 1u);
    EXPECT_TRUE(file.hasValue("a"));
}

TEST_F(JSONFileTest, OnlySettingAnotherPathNotifies)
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

TEST_F(JSONFileTest, SaversOfOnePathDoNotDisturbEachOther)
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

TEST_F(JSONFileTest, ThePathHoldsAWholeDocumentWheneverTheSaverIsKilled)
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

        // What a reader sees at any moment is what a crash at that moment would leave.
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
