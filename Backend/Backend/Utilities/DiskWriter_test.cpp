#include "Backend/Utilities/DiskWriter.h"

#include "support/Files.h"
#include "support/Wait.h"

#include <gmock/gmock.h>

#include <thread>

namespace Sampler
{
namespace
{

using testing::ElementsAre;

TEST(DiskWriter, WritesInOrderInTheBackgroundAndFinishesBeforeTheLastInstanceEnds)
{
    std::vector<int> written;
    std::promise<void> disk;
    const auto busy = disk.get_future().share();
    const auto write = [&](const char* file, int text)
    {
        return DiskWriter::add(file,
                               [&, text]
                               {
                                   busy.wait();
                                   written.push_back(text);
                               });
    };
    {
        const DiskWriter instance;
        {
            const DiskWriter other;
            write("song", 1);
            write("library", 2);
        }
        const auto replaced = write("library", 3);
        write("song", 4);
        write("library", 5);
        EXPECT_TRUE(written.empty());

        disk.set_value();
        replaced.wait();
    }
    EXPECT_THAT(written, ElementsAre(1, 3, 4, 5));
}

TEST(DiskWriter, TheFutureThrowsTheFailureAndLaterWorkStillRuns)
{
    const DiskWriter instance;
    const auto failing = DiskWriter::add("song", [] { throw std::runtime_error("full"); });
    bool isWritten = false;
    DiskWriter::add("song", [&] { isWritten = true; });

    DiskWriter::finish("song");
    EXPECT_TRUE(isWritten);
    EXPECT_THROW(failing.get(), std::runtime_error);
}

TEST(DiskWriter, FinishReportsFailures)
{
    const DiskWriter instance;
    const auto failAndFinish = [](const auto&... file)
    {
        DiskWriter::add("song",
                        []
                        {
                            std::this_thread::sleep_for(std::chrono::milliseconds(1));
                            throw std::runtime_error("full");
                        });
        return DiskWriter::finish(file...);
    };
    // Try several times. If the work fails before finish() is called, finish() doesn't notice the failure.
    EXPECT_TRUE(test::waitUntil([&] { return !failAndFinish(); }));
    EXPECT_TRUE(test::waitUntil([&] { return !failAndFinish("song"); }));
    EXPECT_TRUE(failAndFinish("library"));
}

TEST(DiskWriter, AProjectOnASlowDriveDoesNotDelayOtherDocuments)
{
    const DiskWriter instance;
    std::promise<void> disk;
    const auto project = DiskWriter::addProject("song", [&] { disk.get_future().wait(); });
    DiskWriter::add("library", [] {}).wait();
    EXPECT_TRUE(DiskWriter::finish("library"));

    disk.set_value();
    EXPECT_TRUE(DiskWriter::finish("song"));
}

TEST(DiskWriter, IfNoInstanceExistsTheWorkRunsOnTheCallingThread)
{
    std::thread::id writer;
    DiskWriter::add("song", [&] { writer = std::this_thread::get_id(); });
    EXPECT_EQ(writer, std::this_thread::get_id());
}

TEST(DiskWriterDeathTest, PendingWritesFinishIfTheHostExitsWithoutDestroyingTheInstance)
{
    const test::TempDir folder;
    const auto saveAndExit = [&]
    {
        static const auto* const instance = new DiskWriter;
        DiskWriter::add("song",
                        [&]
                        {
                            std::this_thread::sleep_for(std::chrono::milliseconds(50));
                            test::writeFile(folder / "song", "saved");
                        });
        std::exit(instance != nullptr ? 0 : 1);
    };
    EXPECT_EXIT(saveAndExit(), testing::ExitedWithCode(0), "");
    EXPECT_EQ(test::readFile(folder / "song"), "saved");
}

} // namespace
} // namespace Sampler
