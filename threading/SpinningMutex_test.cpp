#include "SpinningMutex.h"

#include "support/Wait.h"

#include <gtest/gtest.h>

#include <mutex>
#include <shared_mutex>
#include <thread>
#include <vector>

using threading::SpinningMutex;

TEST(SpinningMutex, AFailedTryLockDoesNotBlockReaders)
{
    SpinningMutex mutex;
    const std::shared_lock reader(mutex);
    EXPECT_FALSE(mutex.try_lock());
    EXPECT_TRUE(std::shared_lock(mutex, std::try_to_lock).owns_lock());
}

TEST(SpinningMutex, TheReaderCountDoesNotWrap)
{
    SpinningMutex mutex;
    int readers = 0;
    while (readers < 70000 && mutex.try_lock_shared())
        ++readers;
    EXPECT_EQ(readers, 65534);
    while (readers-- > 0)
        mutex.unlock_shared();
}

TEST(SpinningMutex, AWaitingWriterKeepsNewReadersOut)
{
    SpinningMutex mutex;
    mutex.lock_shared();
    const std::jthread writer([&] { const std::lock_guard lock(mutex); });
    EXPECT_TRUE(test::waitUntil([&] { return !std::shared_lock(mutex, std::try_to_lock).owns_lock(); }));
    mutex.unlock_shared();
}

TEST(SpinningMutex, ReadersNeverSeeHalfAWrite)
{
    SpinningMutex mutex;
    int first = 0, second = 0;
    const auto writeAndRead = [&]
    {
        for (int i = 0; i < 20000; ++i)
        {
            {
                const std::lock_guard lock(mutex);
                second = ++first;
            }
            const std::shared_lock lock(mutex);
            ASSERT_EQ(first, second);
        }
    };
    {
        const std::jthread a(writeAndRead), b(writeAndRead), c(writeAndRead);
    }
    EXPECT_EQ(first, 60000);
}
