#include "Backend/Model/ListenerCollection.h"

#include "Backend/Model/Subscription.h"

#include <gmock/gmock.h>

#include <thread>

using namespace Sampler;

namespace
{

struct Listener
{
    void onValue(int value) { received.push_back(value); }
    void onDouble(int value) { received.push_back(2 * value); }

    std::vector<int> received;
};

} // namespace

TEST(ListenerCollection, AListenerIsIdentifiedByItsObjectAndMemberFunction)
{
    ListenerCollection<int> collection;
    Listener a, b;
    collection.add(&a, &Listener::onValue);
    collection.add(&a, &Listener::onValue);
    collection.add(&a, &Listener::onDouble);
    collection.add(&b, &Listener::onValue);
    collection.notify(3);
    collection.remove(&a, &Listener::onValue);
    collection.notify(5);
    EXPECT_THAT(a.received, testing::UnorderedElementsAre(3, 6, 10));
    EXPECT_THAT(b.received, testing::ElementsAre(3, 5));
}

TEST(ListenerCollection, RemovingAndReplacingListenersAffectsTheCurrentNotificationButAddingDoesNot)
{
    ListenerCollection<int> collection;
    Listener listeners[4]; // They are called in this order, because keys are sorted by memory address.
    auto& [first, removed, replaced, added] = listeners;
    collection.add(&removed, &Listener::onValue);
    collection.add(&replaced, &Listener::onValue);
    collection.add(
        {&first, &Listener::onValue},
        [&](int value)
        {
            collection.remove(&listeners[0], &Listener::onValue);
            collection.remove(&listeners[1], &Listener::onValue);
            collection.add({&listeners[2], &Listener::onValue}, createListener(&listeners[2], &Listener::onDouble));
            collection.add(&listeners[3], &Listener::onValue);
            listeners[0].onValue(value);
        });
    collection.notify(1);
    EXPECT_THAT(first.received, testing::ElementsAre(1));
    EXPECT_THAT(removed.received, testing::IsEmpty());
    EXPECT_THAT(replaced.received, testing::ElementsAre(2));
    EXPECT_THAT(added.received, testing::IsEmpty());
}

TEST(ListenerCollection, AThrowingListenerEndsOnlyThatNotification)
{
    ListenerCollection<int> collection;
    Listener listeners[2];
    collection.add({&listeners[0], &Listener::onValue},
                   [](int value) { value == 1 ? throw std::runtime_error("") : 0; });
    collection.add(&listeners[1], &Listener::onValue);
    EXPECT_THROW(collection.notify(1), std::runtime_error);
    collection.notify(2);
    EXPECT_THAT(listeners[1].received, testing::ElementsAre(2));
}

TEST(ListenerCollection, DestroyingTheCollectionStopsTheNotificationAndHandlesMayOutliveIt)
{
    auto collection = std::make_unique<ListenerCollection<int>>();
    Listener listeners[3];
    auto& [before, destroyer, after] = listeners;
    collection->add(&before, &Listener::onValue);
    collection->add({&destroyer, &Listener::onValue}, [&](int) { collection.reset(); });
    collection->add(&after, &Listener::onValue);
    ModelListeningEntry entry(*collection, {&before, &Listener::onValue});
    const Subscription subscription(*collection, [](int) {});
    collection->notify(1);
    entry.remove();
    EXPECT_THAT(before.received, testing::ElementsAre(1));
    EXPECT_THAT(after.received, testing::IsEmpty());
}

TEST(ListenerCollection, SeveralThreadsCanSubscribeAndNotifyAtTheSameTime)
{
    ListenerCollection<> collection;
    std::atomic<int> lasting = 0, passing = 0;
    const Subscription subscription(collection, [&] { ++lasting; });
    const auto work = [&]
    {
        for (int i = 0; i < 2000; ++i)
        {
            const Subscription brief(collection, [&] { ++passing; });
            collection.notify();
        }
    };
    {
        const std::jthread a(work), b(work), c(work);
    }
    EXPECT_EQ(lasting, 6000);
    EXPECT_GE(passing, 6000);
    EXPECT_EQ(collection.size(), 1u);
}
