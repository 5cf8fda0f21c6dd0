#include "QvBackend/Processing/Preloading/QvPreloadTask.h"

#include "Backend/Console/testing/ReportRecorder.h"
#include "Backend/Model/Subscription.h"
#include "QvBackend/testing/PreloadRig.h"
#include "support/Meanwhile.h"
#include "support/SleepingDrive.h"
#include "testing/TestArchives.h"

#include <gtest/gtest.h>

#include <future>

using namespace Sampler;

namespace
{

/// These tests execute the steps of a task themselves, so they don't need a QvPreloaderModel.
struct QvPreloadTaskTest : testing::Test, test::PreloadRig
{
    QvPreloadTaskTest() { preloader.reset(); }

    QvPreloadTask taskFor(const PatchPtr& patch)
    {
        patch->deploy();
        return {patch, engine, 0.25};
    }

    /// Executes all steps, and returns the patch's `preloadStage` after each of them.
    static std::vector<int> runToItsEnd(QvPreloadTask&& task)
    {
        std::vector<int> stages;
        while (!task.isFinished() && stages.size() < 100)
        {
            task.tryExecute();
            stages.push_back(static_cast<int>(task.getPatch()->preloadStage.get()));
        }
        return stages;
    }

    const test::ReportRecorder reports;
};

} // namespace

TEST_F(QvPreloadTaskTest, AnArchiveIsReadFromFrontToBack)
{
    test::writeWave(engine.folder / "tone.wav", test::sine({.seconds = 0.3}), 16);
    test::ArchiveFiles files;
    std::vector<std::string> inArchiveOrder;
    std::string text;
    for (int index = 0; index < 20; ++index)
    {
        inArchiveOrder.push_back(std::to_string(index * 7 % 20) + ".wav");
        files.emplace_back(inArchiveOrder.back(), test::readFile(engine.folder / "tone.wav"));
        text += "<region> sample=Samples.qvarc\\" + std::to_string(index) + ".wav\n";
    }
    test::writeFile(engine.folder / "Samples.qvarc", test::plainArchive(files));

    std::vector<int> stages(22, 3);
    stages.front() = 2;
    stages.back() = 4;
    EXPECT_EQ(runToItsEnd(taskFor(addPatch(text))), stages);

    std::vector<std::string> read;
    for (const auto& opening : test::WatchedDisk::getOpenings(engine.folder))
        read.push_back(std::filesystem::path(opening.path).filename());
    EXPECT_EQ(read, inArchiveOrder);
    EXPECT_TRUE(reports.messages().empty());
}

TEST_F(QvPreloadTaskTest, AMissingFileIsReportedAndTheRestIsPreloaded)
{
    test::writeWave(engine.folder / "b.wav", test::sine({}));
    EXPECT_EQ(runToItsEnd(taskFor(addPatch("<region> sample=a.wav <region> sample=b.wav"))), (std::vector{2, 3, 3, 4}));

    EXPECT_GT(getPreloadedBytes(), 0u);
    ASSERT_EQ(reports.messages().size(), 1u);
    EXPECT_EQ(reports.messages()[0].text, "Failed to preload audio file. \nFilename: " + engine.folder / "a.wav");
}

TEST_F(QvPreloadTaskTest, ATaskWaitsForAMissingDriveWithoutAReport)
{
    const test::TempDir folder;
    test::writeWave(folder / "a.wav", test::sine({}), 16);
    test::SleepingDrive drive(folder.path());
    if (!drive.isMounted())
        GTEST_SKIP() << "Nothing can be mounted here.";
    auto task = taskFor(addPatch("<region> sample=" + folder / "a.wav"));

    drive.fallAsleep();
    for (int step = 0; step < 5; ++step)
        task.tryExecute();
    EXPECT_FALSE(task.isFinished());

    drive.wakeUp();
    EXPECT_TRUE(test::waitUntil([&] { return task.tryExecute(), task.isFinished(); }));
    EXPECT_GT(getPreloadedBytes(), 0u);
    EXPECT_TRUE(reports.messages().empty());
}

TEST_F(QvPreloadTaskTest, ATaskPausesForLongerOnlyIfManyOthersAlsoWaitForADrive)
{
    const test::TempDir folder;
    test::writeWave(folder / "a.wav", test::sine({}), 16);
    test::SleepingDrive drive(folder.path());
    if (!drive.isMounted())
        GTEST_SKIP() << "Nothing can be mounted here.";
    const auto patch = addPatch("<region> sample=" + folder / "a.wav");
    patch->deploy();
    std::deque<QvPreloadTask> tasks;
    for (int count = 0; count < 5000; ++count)
        tasks.emplace_back(patch, engine, 0.25);
    const auto pausesForTwoSeconds = [](QvPreloadTask& task)
    {
        while (!task.isHeldUp())
            task.tryExecute();
        return task.isPausedAt(QvPreloadTask::Clock::now() + std::chrono::seconds(2));
    };

    drive.fallAsleep();
    EXPECT_FALSE(pausesForTwoSeconds(tasks.front()));
    for (QvPreloadTask& task : tasks)
        pausesForTwoSeconds(task);
    tasks.emplace_back(patch, engine, 0.25);
    EXPECT_TRUE(pausesForTwoSeconds(tasks.back()));
    tasks.clear();
    tasks.emplace_back(patch, engine, 0.25);
    EXPECT_FALSE(pausesForTwoSeconds(tasks.back()));
    drive.wakeUp();
}

TEST_F(QvPreloadTaskTest, AnUnreadableArchiveIsReportedOnceAndEndsTheTask)
{
    const auto patch = addPatch("<region> sample=No.qvarc/a.wav <region> sample=No.qvarc/b.wav");
    EXPECT_EQ(runToItsEnd(taskFor(patch)), (std::vector{2, 4}));

    ASSERT_EQ(reports.messages().size(), 1u);
    EXPECT_TRUE(reports.messages()[0].text.starts_with("Failed to parse archive. \nFilename: "));
}

TEST_F(QvPreloadTaskTest, UndeployingAPatchEndsItsTaskWithoutAnError)
{
    const auto patch = deployTones("a", 3);
    for (int stepsBefore = 0; stepsBefore < 3; ++stepsBefore)
    {
        auto task = taskFor(patch);
        for (int step = 0; step < stepsBefore; ++step)
            task.tryExecute();
        patch->undeploy();
        EXPECT_EQ(runToItsEnd(std::move(task)).back(), 4);
    }
    EXPECT_EQ(getPreloadedBytes(), 0u);
    EXPECT_TRUE(reports.messages().empty());
}

TEST_F(QvPreloadTaskTest, AnEngineErrorIsReportedAndEndsTheTask)
{
    const auto patch = deployTones("a", 1);
    engine.sfzPlayerGeneratorRemovePatch(Engine::sfzPlayerName, 0);
    EXPECT_EQ(runToItsEnd(taskFor(patch)), std::vector{4});
    EXPECT_EQ(reports.messages().size(), 1u);
    engine.loadPatch("<region>");
}

TEST_F(QvPreloadTaskTest, ATaskIsDoneWhenAllSamplesAreLoadedUnlessItWasAbandoned)
{
    for (const bool isAbandoned : {false, true})
    {
        const std::string name = isAbandoned ? "b" : "a";
        auto task = taskFor(deployTones(name, 2));
        const auto& shownStage = task.getPatch()->preloadStage;
        ASSERT_TRUE(task.tryExecute() && task.tryExecute());

        std::future<bool> slowStep;
        {
            const test::WatchedDisk::Stall stall(name + "0.wav");
            slowStep = std::async(std::launch::async, [&] { return task.tryExecute(); });
            ASSERT_TRUE(stall.waitUntilThreadIsBlocked());
            EXPECT_TRUE(task.tryExecute());
            EXPECT_FALSE(task.tryExecute());
            EXPECT_EQ(shownStage.get(), PreloadStage::PreloadingFiles);
            if (isAbandoned)
                task.abandon();
        }
        EXPECT_TRUE(slowStep.get());
        EXPECT_EQ(shownStage.get(), isAbandoned ? PreloadStage::PreloadingFiles : PreloadStage::Done);
    }
}

TEST_F(QvPreloadTaskTest, ATaskCanBeAbandonedWhileItsStageChanges)
{
    auto task = taskFor(deployTones("a", 1));
    ASSERT_TRUE(task.tryExecute());

    std::future<void> abandoning;
    const Subscription stageChange(task.getPatch()->preloadStage,
                                   [&] { abandoning = test::tryToInterrupt([&] { task.abandon(); }); });
    task.tryExecute();
    ASSERT_TRUE(abandoning.valid());
    abandoning.get();
    EXPECT_TRUE(task.isFinished());
}
