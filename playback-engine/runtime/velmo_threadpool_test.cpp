/*
 * Runs real worker threads on a `velmo_threadpool` and checks its limits, task order, retries,
 * waiting producers and destruction. The fixture passes itself to the pool as worker data, so the
 * set-up and clean-up callbacks can count the running workers. Tasks report through atomics that
 * the tests poll. Where a test needs a known queue, it holds the single worker at a gate, adds its
 * tasks, and then opens the gate.
 */
#include "runtime/velmo_threadpool.h"

#include "support/Wait.h"
#include "testing/CountingMemory.h"

#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <thread>

namespace
{

using Task = std::function<bool()>;

/// Records what the worker on this thread does.
thread_local std::string steps;

struct Threadpool : testing::Test
{
    // Ends the workers before the members that they use are destroyed. After a test that called
    // `stop` itself, this destroys the pool a second time.
    ~Threadpool() override { stop(); }

    velmo_result start(uint8_t workers, const test::CountingMemory& allocator)
    {
        const auto setUp = [](void* self)
        {
            ++static_cast<Threadpool*>(self)->runningWorkers;
            return self;
        };
        const auto cleanUp = [](void* self) { --static_cast<Threadpool*>(self)->runningWorkers; };
        const auto callBackOffice = [](void*, void* function) { (*static_cast<std::function<void()>*>(function))(); };
        return velmo_threadpool_initialize(pool.get(), allocator.table(), workers, setUp, this, cleanUp, callBackOffice,
                                           &backOffice);
    }

    void stop()
    {
        // A worker may still be waiting in `waitAtGate`. It has to return before it can run its
        // clean-up callback, which the count below expects.
        gateIsOpen = true;
        velmo_threadpool_destroy(pool.get());
        EXPECT_EQ(runningWorkers, 0);
    }

    // Hands over the address of the task, not a copy, so the task must live until it has finished
    // or the pool is destroyed.
    bool add(Task& task, bool wait = false)
    {
        const auto run = [](void* argument, void*) { return (*static_cast<Task*>(argument))(); };
        return velmo_threadpool_add_task(pool.get(), run, &task, wait);
    }

    /// Starts one worker, and keeps it busy with a task that waits until `gateIsOpen` is true.
    void startHeld()
    {
        ASSERT_EQ(start(1, memory), velmo_success);
        ASSERT_TRUE(add(waitAtGate));
        // Once the worker is at the gate, its task no longer takes up a place in the queue, so
        // `fillQueue` can add the full number.
        ASSERT_TRUE(test::waitUntil([&] { return isAtGate.load(); }));
    }

    void fillQueue()
    {
        for (uint32_t index = 0; index < velmo_threadpool_max_tasks; ++index)
            ASSERT_TRUE(add(count));
        // Without `wait`, adding to a full queue fails at once.
        ASSERT_FALSE(add(count));
    }

    bool producerWaits()
    {
        const velmo_lock_guard lock(&pool->mutex);
        return pool->waiting_producers == 1;
    }

    bool waitForCount(uint32_t wanted)
    {
        return test::waitUntil([&] { return counted == wanted; });
    }

    test::CountingMemory memory;
    std::unique_ptr<velmo_threadpool> pool = std::make_unique<velmo_threadpool>();
    std::atomic<int> runningWorkers = 0;
    std::atomic<uint32_t> counted = 0;
    std::atomic<bool> isAtGate = false;
    std::atomic<bool> gateIsOpen = false;
    std::function<void()> backOffice = [] {};
    // The result is true, which tells the pool that the task is finished. A task that returns
    // false is run again.
    Task count = [this] { return ++counted > 0; };
    Task waitAtGate = [this]
    {
        isAtGate = true;
        return test::waitUntil([&] { return gateIsOpen.load(); });
    };
};

TEST_F(Threadpool, StartsOneTo64Workers)
{
    EXPECT_EQ(start(0, memory), velmo_error_invalidinput);
    EXPECT_EQ(start(65, memory), velmo_error_invalidinput);
    ASSERT_EQ(start(64, memory), velmo_success);
    EXPECT_TRUE(test::waitUntil([&] { return runningWorkers == 64; }));
}

TEST_F(Threadpool, AFailedStartLeavesNoWorker)
{
    test::failEachAllocation(
        [this](test::CountingMemory& failing)
        {
            const velmo_result result = start(3, failing);
            EXPECT_EQ(result, failing.hasFailed() ? velmo_error_outofmemory : velmo_success);
            stop();
        });
}

TEST_F(Threadpool, TheNewestTaskRunsFirst)
{
    std::string order;
    Task tasks[3];
    // With the only worker held, all three tasks are queued before one of them runs. A single
    // worker also means that `order` needs no lock.
    startHeld();
    for (int index = 0; index < 3; ++index)
    {
        tasks[index] = [&, index]
        {
            order += std::to_string(index);
            // Counts last, so `order` is complete when the test sees a count of 3.
            return count();
        };
        ASSERT_TRUE(add(tasks[index]));
    }
    gateIsOpen = true;
    ASSERT_TRUE(waitForCount(3));
    EXPECT_EQ(order, "210");
}

TEST_F(Threadpool, AWorkerRetriesItsUnfinishedTaskAfterTheBackOfficeCallback)
{
    // `steps` is separate for each thread. If another worker took over a retry, its own string
    // would lack the earlier steps, and the comparison would fail.
    std::string stepsOfLastWorker;
    backOffice = [] { steps += "office "; };
    Task task = [&]
    {
        stepsOfLastWorker = steps += "task ";
        return ++counted == 3;
    };
    ASSERT_EQ(start(4, memory), velmo_success);
    ASSERT_TRUE(add(task));
    ASSERT_TRUE(waitForCount(3));
    stop();
    EXPECT_EQ(stepsOfLastWorker, "task office task office task ");
}

TEST_F(Threadpool, AnEndlessTaskBlocksNeitherOtherTasksNorTheDestruction)
{
    Task endless = [] { return false; };
    backOffice = [] { std::this_thread::yield(); };
    ASSERT_EQ(start(1, memory), velmo_success);
    ASSERT_TRUE(add(count) && add(endless) && add(count));
    EXPECT_TRUE(waitForCount(2));
    // `endless` is a local variable, so the worker must end before it goes out of scope. The
    // destructor of the fixture would run too late.
    stop();
}

TEST_F(Threadpool, AProducerWaitsForSpace)
{
    startHeld();
    fillQueue();
    const std::jthread producer([&] { EXPECT_TRUE(add(count, true)); });
    // Opening the gate earlier could free a place before the producer finds the queue full.
    EXPECT_TRUE(test::waitUntil([&] { return producerWaits(); }));
    gateIsOpen = true;
    EXPECT_TRUE(waitForCount(velmo_threadpool_max_tasks + 1));
}

TEST_F(Threadpool, DestroyingEndsAWaitingProducerAndDropsTheQueue)
{
    startHeld();
    fillQueue();
    const std::jthread producer(
        [&]
        {
            EXPECT_FALSE(add(count, true));
            // The gate opens after the waiting call has returned. The destruction must therefore
            // wake the producer before it waits for the held worker.
            gateIsOpen = true;
        });
    EXPECT_TRUE(test::waitUntil([&] { return producerWaits(); }));
    velmo_threadpool_destroy(pool.get());
    EXPECT_EQ(counted, 0u);
}

TEST_F(Threadpool, EveryTaskOfSeveralProducersRunsOnce)
{
    constexpr uint32_t tasksEach = 20000;
    ASSERT_EQ(start(3, memory), velmo_success);
    const auto produce = [&]
    {
        for (uint32_t index = 0; index < tasksEach; ++index)
            ASSERT_TRUE(add(count, true));
    };
    {
        // The threads join at the end of this block, so both producers have added their tasks
        // before the test waits for the count.
        const std::jthread producers[] = {std::jthread(produce), std::jthread(produce)};
    }
    EXPECT_TRUE(waitForCount(2 * tasksEach));
    stop();
    // Checks again after the workers have ended, because a task that ran twice could raise the
    // count after the wait.
    EXPECT_EQ(counted, 2 * tasksEach);
}

} // namespace
