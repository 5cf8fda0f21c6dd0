/*
 * Checks both kinds of mutex from the owner and from a second thread.
 */
#include "runtime/velmo_thread.h"

#include <gtest/gtest.h>

#include <cassert>
#include <thread>

TEST(EngineMutex, OnlyARecursiveMutexCanBeLockedTwiceByItsOwner)
{
    for (const bool recursive : {false, true})
    {
        velmo_mutex mutex;
        ASSERT_EQ(velmo_mutex_initialize(&mutex, recursive), velmo_success);
        {
            const velmo_lock_guard lock(&mutex);
            std::thread([&] { EXPECT_FALSE(velmo_mutex_is_held(&mutex) || velmo_mutex_try_lock(&mutex)); }).join();
            ASSERT_EQ(velmo_mutex_try_lock(&mutex), recursive);
            // The guard unlocks just once, so the second lock needs its own unlock.
            if (recursive)
                velmo_mutex_unlock(&mutex);
            // Not an EXPECT_TRUE, because the function returns false in release builds.
            assert(velmo_mutex_is_held(&mutex));
        }
        EXPECT_FALSE(velmo_mutex_is_held(&mutex));
        EXPECT_EQ(velmo_mutex_destroy(&mutex), 0);
    }
}
