/*
 * The tasks in these tests count their starts or block until they are cancelled, and the tests
 * compare this with what run() returns or throws. A blocking task can't end before the pool
 * cancels it, so the stop and error cases don't depend on how fast the tasks are.
 */
#include "QvBackend/Processing/Merging/ServicePool.h"

#include "Backend/Model/AsyncTriggering.h"

#include <gmock/gmock.h>

#include <set>

namespace Sampler::MicMerging
{
namespace
{

using Cancelled = const std::atomic<bool>&;

void waitForCancel(Cancelled cancelled)
{
    while (!cancelled)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

TEST(ServicePool, TheCallerHandlesEveryResultAndTheQueueStaysShort)
{
    for (const unsigned threads : {0u, 3u})
    {
        std::atomic<std::size_t> begun = 0;
        std::set<std::size_t> handled;
        const auto caller = std::this_thread::get_id();
        const auto task = [&](std::size_t job, Cancelled)
        {
            ++begun;
            EXPECT_TRUE(useAsyncTriggering);
            return [&, job]
            {
                // Simulate a slow disk, so that the threads have time to run ahead.
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
                // The current job isn't in `handled` yet, so it still counts as in flight. With 3
                // threads, the limit is 6, and a thread count of 0 is treated as 1.
                EXPECT_LE(begun - handled.size(), 2 * std::max(threads, 1u));
                EXPECT_EQ(std::this_thread::get_id(), caller);
                handled.insert(job);
            };
        };
        EXPECT_TRUE(ServicePool::run(40, task, {}, threads));
        EXPECT_EQ(handled.size(), 40u);
    }
}

TEST(ServicePool, ARunCanBeStoppedWhileItsJobsAreBusy)
{
    const auto task = [](std::size_t, Cancelled cancelled)
    {
        waitForCancel(cancelled);
        return [] { ADD_FAILURE() << "A result was handled after the stop."; };
    };
    // No task can end by itself, so `progress` is first called when the wait for a result times
    // out. It returns true, and the destructor then releases the tasks.
    EXPECT_FALSE(ServicePool::run(
        100, task, [](double) { return true; }, 2));
}

TEST(ServicePool, ExceptionsReachTheCallerAfterAllThreadsHaveEnded)
{
    for (const bool isInTask : {true, false})
    {
        std::atomic<int> begun = 0, running = 0;
        const auto task = [&](std::size_t job, Cancelled cancelled) -> ServicePool::Result
        {
            ++begun;
            // Job 2 fails either on a worker thread or later, when the caller executes its result.
            if (job == 2)
                return isInTask ? throw std::logic_error("broken") : [] { throw std::logic_error("broken"); };
            ++running;
            waitForCancel(cancelled);
            --running;
            return {};
        };
        EXPECT_THROW(ServicePool::run(100, task, {}, 3), std::logic_error);
        EXPECT_EQ(running, 0);
        // No result is completely handled before the exception, so the pool can't begin more than
        // 2 * 3 jobs.
        EXPECT_LE(begun, 6);
    }
}

} // namespace
} // namespace Sampler::MicMerging
