#include "QvBackend/Processing/Midi/QvControllerMappingRule.h"

#include "Backend/Model/Subscription.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

using Rules = std::vector<const QvControllerMappingRule*>;

struct ControllerMappingRule : testing::Test
{
    Rules rulesOf(int controller) const
    {
        const std::lock_guard lock(mutex);
        Rules rules;
        lists.forEachRule(controller, [&](const auto& rule) { rules.push_back(&rule); });
        return rules;
    }

    mutable MidiMutex mutex;
    ControllerRuleLists lists{mutex};
    QvControllerMappingRule a{lists}, b{lists}, c{lists};
};

} // namespace

TEST_F(ControllerMappingRule, TheMostRecentlyAssignedRuleComesFirst)
{
    EXPECT_EQ(rulesOf(0), (Rules{&c, &b, &a}));
    b.inController.set(7);
    a.inController.set(7);
    EXPECT_EQ(rulesOf(0), (Rules{&c}));
    EXPECT_EQ(rulesOf(7), (Rules{&a, &b}));
    b.setInControllerExt(7);
    EXPECT_EQ(rulesOf(7), (Rules{&b, &a}));
}

TEST_F(ControllerMappingRule, ARuleForAnInvalidControllerHasNoEffect)
{
    a.inController.set(128);
    b.inController.set(-5);
    EXPECT_EQ(rulesOf(0), (Rules{&c}));
    a.inController.set(127);
    EXPECT_EQ(rulesOf(127), (Rules{&a}));
}

TEST_F(ControllerMappingRule, ChangingTheControllerDoesNotReattachADetachedRule)
{
    b.detach();
    b.inController.set(7);
    EXPECT_EQ(rulesOf(0), (Rules{&c, &a}));
    EXPECT_EQ(rulesOf(7), Rules());
}

TEST_F(ControllerMappingRule, ReadingTheListsRequiresTheMidiMutex)
{
    EXPECT_DEBUG_DEATH(lists.forEachRule(0, [](const auto&) {}), "midiMutex");
}

TEST_F(ControllerMappingRule, ListenersRunWithoutTheMidiMutex)
{
    bool wasHeld = true;
    const Subscription listening(a.inController, [&] { wasHeld = mutex.isHeldByThisThread(); });
    a.inController.set(7);
    EXPECT_FALSE(wasHeld);
}

TEST_F(ControllerMappingRule, ResettingTheCurveNotifiesOnlyForChangedPoints)
{
    for (const int index : {-1, 3, 100, 128})
        a.setCurvePointValue(index, 50);
    EXPECT_EQ(a.getCurve()[100], 50);

    std::vector<int> points;
    const Subscription listening(a.curvePointChanged, [&](int index) { points.push_back(index); });
    a.resetCurve();
    EXPECT_EQ(points, (std::vector{3, 100}));
    EXPECT_EQ(a.getCurve(), b.getCurve());
}

} // namespace Sampler
