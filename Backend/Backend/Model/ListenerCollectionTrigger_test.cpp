#include "Backend/Model/ListenerCollectionTrigger.h"

#include "Backend/Model/CallbackQueue.h"
#include "Backend/Model/Subscription.h"
#include "support/AllocationCounter.h"
#include "support/Wait.h"

#include <gmock/gmock.h>

#include <numeric>

using namespace Sampler;

TEST(ListenerCollectionTrigger, AsyncTriggeringQueuesInOrderWithoutAllocatingUntilTheQueueIsFull)
{
    getAsyncHandlerQueue().drain();
    ListenerCollectionTrigger<int> trigger;
    std::vector<int> received;
    const Subscription subscription(trigger, [&](int value) { received.push_back(value); });
    {
        const ScopedAsyncTriggering marked;
        const test::AllocationCounter counter;
        for (int i = 1; i <= 1025; ++i)
            trigger.notify(i);
        EXPECT_EQ(counter.allocations(), 0u);
    }
    trigger.notify(0);
    getAsyncHandlerQueue().drain();

    std::vector<int> expected(1025);
    std::iota(expected.begin(), expected.end(), 0);
    EXPECT_EQ(received, expected);
}

TEST(ListenerCollectionTrigger, ArgumentsAreReleasedEvenIfTheCallThrowsOrNeverRuns)
{
    const auto argument = std::make_shared<int>();
    const ScopedAsyncTriggering marked;
    auto gone = std::make_unique<ListenerCollectionTrigger<std::shared_ptr<int>>>();
    const Subscription neverCalled(*gone, [](auto) { FAIL(); });
    gone->notify(argument);
    gone.reset();
    ListenerCollectionTrigger<std::shared_ptr<int>> throwing;
    const Subscription throws(throwing, [](auto) { throw std::runtime_error(""); });
    throwing.notify(argument);

    EXPECT_EQ(argument.use_count(), 3);
    EXPECT_THROW(getAsyncHandlerQueue().drain(), std::runtime_error);
    EXPECT_EQ(argument.use_count(), 1);
}

TEST(CallbackQueue, TheDestructorReleasesCallsThatHaveNotRun)
{
    const auto argument = std::make_shared<int>();
    CallbackQueue().push(StackCallback::of([](std::shared_ptr<int>) { FAIL(); }, argument));
    EXPECT_EQ(argument.use_count(), 1);
}

TEST(CallbackQueue, DrainLeavesNewCallsForTheNextDrain)
{
    struct Answering
    {
        static void answer(Answering* self)
        {
            ++self->count;
            self->queue.push(StackCallback::of(answer, self));
        }
        CallbackQueue queue;
        int count = 0;
    } answering;
    Answering::answer(&answering);
    answering.queue.drain();
    EXPECT_EQ(answering.count, 2);
    answering.queue.drain();
    EXPECT_EQ(answering.count, 3);
}

TEST(CallbackQueue, CallsLeftAtTheDeadlineKeepTheirOrderAndDoNotFillTheQueue)
{
    CallbackQueue queue;
    std::vector<std::size_t> ran, expected(3 * CallbackQueue::capacity);
    std::iota(expected.begin(), expected.end(), 0);
    for (const auto number : expected)
    {
        ASSERT_TRUE(queue.push(StackCallback::of([&ran](std::size_t value) { ran.push_back(value); }, number)));
        if ((number + 1) % CallbackQueue::capacity == 0)
            queue.drain(CallbackQueue::Clock::now());
    }
    EXPECT_TRUE(ran.empty());
    queue.drain();
    EXPECT_EQ(ran, expected);
}

TEST(ListenerCollectionTrigger, NotificationsOfSeveralThreadsAllArrive)
{
    ListenerCollectionTrigger<int> trigger;
    int sum = 0;
    const Subscription subscription(trigger, [&](int value) { sum += value; });
    const auto produce = [&]
    {
        useAsyncTriggering = true;
        for (int i = 0; i < 300; ++i)
            trigger.notify(1);
    };
    const std::jthread a(produce), b(produce), c(produce);
    EXPECT_TRUE(test::waitUntil([&] { return getAsyncHandlerQueue().drain(), sum == 900; }));
}
