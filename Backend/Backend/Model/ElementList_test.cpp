#include "Backend/Model/ElementList.h"

#include "Backend/Model/Subscription.h"

#include <gmock/gmock.h>

using namespace Sampler;

TEST(ElementList, ListenersSeeTheListBeforeAndAfterEachChange)
{
    ElementList<int> list;
    std::vector<std::string> events;
    const auto record = [&](std::string name)
    {
        return [&, name](std::size_t i)
        { events.push_back(name + std::to_string(i) + "/" + std::to_string(list.size())); };
    };
    const Subscription subscriptions[] = {{list.added, record("added ")},
                                          {list.beforeRemoved, record("before ")},
                                          {list.removed, record("removed ")},
                                          {list.wasReset, [&] { events.push_back("reset"); }}};
    list.add(std::make_shared<int>());
    list.insert(99, std::make_shared<int>());
    EXPECT_FALSE(list.remove(std::make_shared<int>()));
    list.reset();
    EXPECT_THAT(events, testing::ElementsAre("added 0/1", "added 1/2", "before 1/2", "removed 1/1", "before 0/1",
                                             "removed 0/0", "reset"));
}

TEST(ElementList, ASnapshotIsNotDisturbedBySortingAndRemoving)
{
    ElementList<int> list;
    for (const int value : {3, 1, 2})
        list.add(std::make_shared<int>(value));
    std::vector<int> walked;
    for (const auto& element : list.snapshot())
    {
        EXPECT_EQ(list.sortBy([](int value) { return value; }), walked.empty());
        list.remove(element);
        walked.push_back(*element);
    }
    EXPECT_THAT(walked, testing::ElementsAre(3, 1, 2));
}

TEST(ElementList, ListenersRunAndElementsDieOutsideTheMidiMutex)
{
    MidiMutex mutex;
    ElementList<int> list(&mutex);
    std::vector<bool> held;
    const Subscription subscription(list.added, [&](std::size_t) { held.push_back(mutex.isHeldByThisThread()); });
    int value = 0;
    list.add({&value, [&](int*) { held.push_back(mutex.isHeldByThisThread()); }});
    list.change([](auto& all) { all.clear(); });
    EXPECT_THAT(held, testing::ElementsAre(false, false));

    const std::lock_guard heldByTheCaller(mutex);
    list.add(std::make_shared<int>());
    EXPECT_EQ(list.size(), 1u);
}
