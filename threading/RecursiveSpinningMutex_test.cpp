#include "RecursiveSpinningMutex.h"

#include <gtest/gtest.h>

#include <future>
#include <mutex>

using threading::RecursiveSpinningMutex;

TEST(RecursiveSpinningMutex, IsFreeOnlyAfterAsManyUnlocksAsLocks)
{
    RecursiveSpinningMutex mutex;
    const auto isFreeForOthers = [&] {
        return std::async(std::launch::async, [&] { return std::unique_lock(mutex, std::try_to_lock).owns_lock(); })
            .get();
    };

    mutex.lock();
    mutex.lock();
    mutex.unlock();
    EXPECT_FALSE(isFreeForOthers());
    mutex.unlock();
    EXPECT_TRUE(isFreeForOthers());
}

TEST(RecursiveSpinningMutex, NestedLocksExcludeOtherThreads)
{
    RecursiveSpinningMutex mutex;
    int counter = 0;
    const auto count = [&]
    {
        for (int i = 0; i < 20000; ++i)
        {
            const std::lock_guard outer(mutex), inner(mutex);
            ++counter;
        }
    };
    {
        const std::jthread a(count), b(count), c(count);
    }
    EXPECT_EQ(counter, 60000);
}
