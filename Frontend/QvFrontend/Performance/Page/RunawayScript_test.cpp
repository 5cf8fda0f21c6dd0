// Sections that set themselves off again and again. The window has to live with them.

#include "QvBackend/Scripting/ScriptEvent.h"
#include "QvFrontend/Performance/testing/PerformanceRig.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

struct RunawayScript : testing::Test, test::PerformanceRig
{
    /// False when the section has come to rest. What keeps the thread from any rest would hang here.
    bool runsOnAndOn()
    {
        const int before = model.getGlobalVariable("runs");
        settle();
        return waitUntil([&] { return static_cast<int>(model.getGlobalVariable("runs")) > before + 5; });
    }
};

const std::string countRun = "Model.setGlobal('runs', Model.getGlobal('runs') + 1);";

TEST_F(RunawayScript, KeySwitchesThatASectionSendsLeaveTheQueueToOthers)
{
    model.setGlobalVariable("runs", 0);
    auto& instrument = loadScript("#ON_ARTICULATION_CHANGED\n" + countRun +
                                  "Model.sendMidi(1, 0, 24, 100); Model.sendMidi(1, 0, 25, 100); #END_ON");
    ASSERT_EQ(instrument.getKeySwitchNotes().front(), 24);
    EXPECT_TRUE(runsOnAndOn());

    int heard = 0, sent = 0;
    const Subscription view(instrument.volume, [&] { ++heard; });
    for (; sent < 300; ++sent)
    {
        const ScopedAsyncTriggering audioThread;
        instrument.volume.set(static_cast<float>(sent % 2 + 1));
    }
    EXPECT_TRUE(waitUntil([&] { return heard == sent; }));
    EXPECT_TRUE(reports.messages().empty());
}

TEST_F(RunawayScript, ASlowSectionThatSetsItselfOffIsReportedOnceAndLeftOut)
{
    model.setGlobalVariable("runs", 0);
    loadScript("#ON_ARTICULATION_CHANGED\n for (var i = 0; i < 1000000; ++i) {}" + countRun +
               "Model.sendMidi(1, 0, 24, 100); Model.sendMidi(1, 0, 25, 100); #END_ON");
    ASSERT_TRUE(waitUntil([&] { return !reports.messages().empty(); }));
    answer("Close");
    EXPECT_NE(reports.messages()[0].detail.find("left out"), std::string::npos);
    const int runs = model.getGlobalVariable("runs");
    awaitTimers();
    EXPECT_EQ(static_cast<int>(model.getGlobalVariable("runs")), runs);
    EXPECT_EQ(reports.messages().size(), 1u);
}

TEST_F(RunawayScript, AMenuThatSetsItselfIsFollowedAtTheTicks)
{
    model.setGlobalVariable("runs", 0);
    loadScript("#ON_INIT\n var p = PerformancePage; p.addMenu('menu', 0, true);"
               "p.addMenuItem('menu', 'A', 1, true); p.addMenuItem('menu', 'B', 2, true); #END_ON"
               "#ON_INSTRUMENT_LOAD\n p.setMenuItemActive('menu', 0); #END_ON"
               "#ON_UI(\"menu\")\n" +
               countRun + "p.setMenuItemActive('menu', 1 - p.getMenuItemActive('menu')); #END_ON");
    EXPECT_TRUE(runsOnAndOn());
}

TEST_F(RunawayScript, WhatNotesChangeAgainAndAgainIsFollowedOnceInATick)
{
    auto& instrument = loadScript("#ON_INSTRUMENT_COLOR_CHANGED\n" + countRun + "#END_ON");
    model.setGlobalVariable("runs", 0);
    for (int color = 1; color <= 50; ++color)
    {
        const ScopedAsyncTriggering audioThread;
        instrument.color.set(color);
    }
    tick();
    awaitTimers();
    EXPECT_EQ(static_cast<int>(model.getGlobalVariable("runs")), 1);
}

TEST_F(RunawayScript, TheWindowHasSomeRestBeforeTheNextPageOpensOrGoesOn)
{
    model.setGlobalVariable("endless", "none");
    auto& former = loadScript("#ON_INSTRUMENT_UNLOAD\n while (Model.getGlobal('endless') == 'unload') {} #END_ON");
    auto& next = loadScript("#ON_INSTRUMENT_COLOR_CHANGED\n while (Model.getGlobal('endless') == 'colour') {} #END_ON"
                            "#ON_INSTRUMENT_LOAD\n Model.setGlobal('opened', true); #END_ON");
    const auto isOpen = [&] { return static_cast<bool>(model.getGlobalVariable("opened")); };
    for (const auto* endless : {"unload", "colour"})
    {
        model.setGlobalVariable("endless", "none");
        former.articulations.at(0)->select();
        settle();
        ASSERT_TRUE(waitUntil(ScriptEvent::hasWindowRested));
        model.setGlobalVariable("endless", endless);
        model.setGlobalVariable("opened", false);

        next.articulations.at(0)->select();
        EXPECT_FALSE(isOpen()) << endless;
        EXPECT_TRUE(waitUntil(isOpen)) << endless;
    }
}

} // namespace
} // namespace Sampler
