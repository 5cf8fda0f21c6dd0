#include "WriterPrioritySharedLock.h"

#include "support/Wait.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

TEST(WriterPrioritySharedLock, OverlappingReadersDoNotStarveAWriter)
{
    threading::WriterPrioritySharedLock lock;
    std::atomic<int> reads = 0;
    std::atomic<bool> written = false;
    const auto read = [&](std::stop_token stop)
    {
        while (!stop.stop_requested())
        {
            const std::shared_lock shared(lock);
            ++reads;
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    };

    std::jthread writer;
    const std::jthread a(read), b(read), c(read), d(read);
    ASSERT_TRUE(test::waitUntil([&] { return reads > 8; }));
    writer = std::jthread(
        [&]
        {
            const std::lock_guard exclusive(lock);
            written = true;
        });
    EXPECT_TRUE(test::waitUntil([&] { return written.load(); }));
}
