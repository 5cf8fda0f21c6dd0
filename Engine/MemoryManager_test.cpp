#include "MemoryManager.h"

#include "support/AllocationCounter.h"
#include "support/Meanwhile.h"

#include <gtest/gtest.h>

#include <atomic>
#include <optional>
#include <thread>
#include <vector>

namespace Sampler
{
namespace
{

TEST(MemoryManager, FreeAllocatesNothingAndDefersTheReleaseUntilDeallocate)
{
    MemoryManager manager;
    const velmo_memory_functions& table = *manager.getMemoryFunctions();
    // The manager stores a pointer in each freed block. This must work even for the two blocks below, although only one
    // byte is requested for them.
    void* const tiny = table.malloc(1, table.user_data);
    void* const shrunk = table.realloc(table.malloc(100, table.user_data), 1, table.user_data);

    const test::AllocationCounter counter;
    table.free(tiny, table.user_data);
    table.free(nullptr, table.user_data);
    table.free(shrunk, table.user_data);
    EXPECT_EQ(counter.allocations(), 0u);
    EXPECT_EQ(counter.releases(), 0u);

    EXPECT_TRUE(manager.deallocate());
    EXPECT_EQ(counter.releases(), 2u);
    EXPECT_FALSE(manager.deallocate());
}

TEST(MemoryManager, DiskThreadsReleaseMemoryImmediately)
{
    MemoryManager manager;
    std::jthread(
        [&]
        {
            MemoryManager::setIsDFDThread(true);
            const test::AllocationCounter counter;
            manager.free(manager.malloc(64));
            EXPECT_EQ(counter.releases(), 1u);
        })
        .join();
    EXPECT_FALSE(manager.deallocate());

    manager.free(manager.malloc(64));
    EXPECT_TRUE(manager.deallocate()) << "the mark belongs to the thread that set it";
}

TEST(MemoryManager, EveryBlockIsReleasedOnceIfSeveralThreadsFreeMemory)
{
    constexpr std::size_t threadCount = 3;
    constexpr std::size_t blocksPerThread = 20000;
    MemoryManager manager;
    std::atomic<std::size_t> finished = 0;
    std::vector<std::jthread> threads;
    for (std::size_t i = 0; i < threadCount; ++i)
        threads.emplace_back(
            [&]
            {
                for (std::size_t block = 0; block < blocksPerThread; ++block)
                    manager.free(manager.malloc(16));
                ++finished;
            });

    const test::AllocationCounter counter;
    while (finished < threadCount)
        manager.deallocate();
    manager.deallocate();
    EXPECT_EQ(counter.releases(), threadCount * blocksPerThread);
}

TEST(MemoryManager, TheDestructorLeavesTheRemainingBlocksToAnotherThread)
{
    const auto comeAndGo = []
    {
        std::optional<MemoryManager> manager(std::in_place);
        for (int i = 0; i < 10000; ++i)
            manager->free(manager->malloc(16));

        const test::AllocationCounter counter;
        manager.reset();
        EXPECT_LT(counter.releases(), 1000u);
    };
    test::runSideBySide(
        5, [&](int) { comeAndGo(); }, comeAndGo);
}

} // namespace
} // namespace Sampler
