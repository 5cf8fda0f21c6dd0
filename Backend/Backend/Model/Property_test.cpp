#include "Backend/Model/Property.h"

#include "Backend/Model/Subscription.h"

#include <gmock/gmock.h>

#include <thread>

using namespace Sampler;

TEST(Property, AChangeIsStoredThenTakesEffectThenNotifiesListeners)
{
    std::vector<std::string> steps;
    Property<int> property{1, [&](int) { steps.push_back("effect " + std::to_string(property.get())); }};
    const Subscription subscription(property, [&] { steps.push_back("notified"); });
    EXPECT_FALSE(property.set(1));
    EXPECT_TRUE(property.set(2));
    EXPECT_TRUE(property.store(3));
    EXPECT_TRUE(property.reset());
    EXPECT_THAT(steps, testing::ElementsAre("effect 2", "notified", "effect 1", "notified"));
}

TEST(Property, ReadingATextWhileAnotherThreadChangesItNeverReturnsAMixture)
{
    const std::string a(100, 'a'), b(200, 'b');
    Property<std::string> text{a};
    const std::jthread writer(
        [&](std::stop_token stop)
        {
            while (!stop.stop_requested())
            {
                text.set(text.equals(a) ? b : a);
                std::this_thread::yield();
            }
        });
    for (int i = 0; i < 5000; ++i)
        ASSERT_THAT(text.get(), testing::AnyOf(a, b));
}
