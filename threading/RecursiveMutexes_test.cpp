#include "InheritingMutex.h"
#include "RecursiveSpinningMutex.h"

#include <gtest/gtest.h>

#include <future>
#include <latch>
#include <mutex>

namespace threading
{

template <typename Mutex>
struct RecursiveMutexes : testing::Test
{
    Mutex mutex;
};
using Types = testing::Types<InheritingMutex, RecursiveSpinningMutex>;
TYPED_TEST_SUITE(RecursiveMutexes, Types);

TYPED_TEST(RecursiveMutexes, IsFreeOnlyAfterAsManyUnlocksAsLocks)
{
    auto& mutex = this->mutex;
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

TYPED_TEST(RecursiveMutexes, NestedLocksExcludeOtherThreads)
{
    int counter = 0;
    const auto count = [&]
    {
        for (int i = 0; i < 20000; ++i)
        {
            const std::lock_guard outer(this->mutex), inner(this->mutex);
            ++counter;
        }
    };
    {
        const std::jthread a(count), b(count), c(count);
    }
    EXPECT_EQ(counter, 60000);
}

TEST(InheritingMutex, ADeadlockEndsWhenOneThreadGivesUp)
{
    InheritingMutex first, second;
    // The deadlock begins when both threads are waiting. Test both orders in which they can start to wait.
    for (const auto& [pause, otherPause] : {std::pair{0, 50}, {50, 0}})
    {
        std::latch bothHold(2);
        const std::jthread impatient(
            [&, otherPause]
            {
                const std::lock_guard held(second);
                bothHold.arrive_and_wait();
                std::this_thread::sleep_for(std::chrono::milliseconds(otherPause));
                EXPECT_FALSE(first.try_lock_for(std::chrono::milliseconds(100)));
            });
        const std::lock_guard held(first);
        bothHold.arrive_and_wait();
        std::this_thread::sleep_for(std::chrono::milliseconds(pause));
        const std::lock_guard waited(second);
    }
}

} // namespace threading
