/*
 * Checks the scroll arithmetic with plain numbers, and the viewport with simulated mouse and
 * keyboard input. The viewport tests start with content of 400 x 2000 pixels in a view of 400 x
 * 300, so the lowest position is 1700. The fixture stops the viewport's timer, and the tests call
 * tick() instead, which makes the number of pointer checks exact. Fades and animated moves still
 * take real time, so the tests wait for their results.
 */
#include "QvFrontend/Toolkit/Viewport/QvViewport.h"

#include "QvFrontend/Toolkit/Viewport/ScrollGeometry.h"
#include "QvFrontend/Toolkit/testing/RepaintCounter.h"
#include "QvFrontend/Toolkit/testing/Screen.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

using Point = juce::Point<int>;
using Area = juce::Rectangle<int>;

TEST(ScrollGeometry, MarginsShrinkToLeaveRoomForTheScrollBar)
{
    struct Case
    {
        int height, margin, top, length;
    };
    // Both margins shrink equally until the bar has 10 pixels. At height 60, margins of 30 would
    // leave nothing, so they become 25. At 61, the odd pixel goes to the bar. A view of only 9
    // pixels has no margins at all.
    for (const auto [height, margin, top, length] :
         {Case{300, 50, 50, 200}, {9, 50, 0, 9}, {60, 30, 25, 10}, {61, 30, 25, 11}, {71, 30, 30, 11}})
        EXPECT_EQ(ScrollGeometry::getVerticalBarSpan(height, margin, margin), juce::Range(top, top + length)) << height;
}

TEST(ScrollGeometry, TheSmallestTurnOfTheWheelScrollsOnePixel)
{
    EXPECT_EQ(ScrollGeometry::getWheelPixels(0.0f, 32), 0);
    // A turn this small would round to 0 pixels, so slow movements of a fine wheel would be lost
    // without the minimum of one pixel.
    EXPECT_EQ(ScrollGeometry::getWheelPixels(0.0001f, 32), 1);
    EXPECT_EQ(ScrollGeometry::getWheelPixels(-0.0001f, 32), -1);
}

TEST(ScrollGeometry, AutoScrollingSpeedsUpNearTheEdgeAndStopsAtTheEndOfTheContent)
{
    struct Case
    {
        int pointer, contentStart, contentEnd, step;
    };
    // The border is 20 pixels wide, and the pointer's depth in it is the speed: 17 is 3 pixels
    // deep and gives 3, and 283 gives -3 at the other end. The limit is 10, even for a pointer
    // outside the view. The hidden rest of the content also limits the step: with the end at 302,
    // only 2 pixels are left.
    for (const auto [pointer, start, end, step] : {Case{150, -500, 900, 0},
                                                   {17, -500, 900, 3},
                                                   {-40, -500, 900, 10},
                                                   {0, -4, 900, 4},
                                                   {283, -500, 900, -3},
                                                   {299, -500, 900, -10},
                                                   {299, -500, 302, -2},
                                                   {299, 0, 100, 0}})
        EXPECT_EQ(ScrollGeometry::getAutoScrollStep(pointer, 300, {start, end}, 20, 10), step) << pointer;
}

struct Page : juce::Component
{
    void mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails&) override { ++wheelTurns; }
    int wheelTurns = 0;
};

struct ViewportTest : testing::Test, test::Screen
{
    ViewportTest()
    {
        content.setSize(400, 2000);
        viewport.setViewedComponent(&content, false);
        viewport.setSize(400, 300);
        page.addAndMakeVisible(viewport);
        show(page, 500, 400);
        // Stop the timer only after show(), because it runs while the viewport is visible.
        viewport.stopTimer();
    }

    void tick(int count = 1)
    {
        while (count-- > 0)
            viewport.timerCallback();
    }

    bool waitForAlpha(float alpha)
    {
        return waitUntil([&] { return bar.getAlpha() == alpha; });
    }

    Page page;
    juce::Component content;
    QvViewport viewport;
    // This reference stays valid only as long as the scroll bars aren't recreated.
    juce::ScrollBar& bar = viewport.getVerticalScrollBar();
};

TEST_F(ViewportTest, OneWheelNotchScrolls88PixelsAndShowsTheScrollBarOverTheContent)
{
    EXPECT_FALSE(bar.isVisible());
    turnWheel(viewport, -1);
    EXPECT_EQ(viewport.getViewArea(), Area(0, 88, 400, 300));
    EXPECT_EQ(bar.getBounds(), Area(392, 0, 8, 300));
    EXPECT_FALSE(viewport.getHorizontalScrollBar().isVisible());
    ASSERT_TRUE(waitForAlpha(1.0f));
    EXPECT_NEAR(getPixel({viewport, 396, 35}).getRed(), 0xae, 2);
}

TEST_F(ViewportTest, IfTheContentShrinksItStaysUnderThePointerUntilThePointerLeaves)
{
    viewport.setViewPosition(0, 1700);
    moveTo({viewport, 200, 100});
    content.setSize(400, 1900);
    EXPECT_EQ(viewport.getViewPositionY(), 1700);
    turnWheel(viewport, 1);
    EXPECT_EQ(viewport.getViewPositionY(), 1612);
    // Turning back would lead to 1612 + 88 = 1700, but the held position has followed the view up
    // to 1612, and the content alone allows only 1600.
    turnWheel(viewport, -1);
    EXPECT_EQ(viewport.getViewPositionY(), 1612);
    content.setSize(400, 1000);
    EXPECT_EQ(viewport.getViewPositionY(), 850);

    moveAway();
    tick();
    EXPECT_EQ(viewport.getViewPositionY(), 700);
    // The pointer is outside now, so the resize holds nothing, and the view moves to 900 - 300 =
    // 600 without a tick.
    content.setSize(400, 900);
    EXPECT_EQ(viewport.getViewPositionY(), 600);
}

TEST_F(ViewportTest, TheScrollBarAppearsNearThePointerAndFadesOutEightTicksAfterItLeaves)
{
    moveTo({viewport, 389, 20});
    tick();
    EXPECT_FALSE(bar.isVisible());
    moveBy(1, 0);
    tick();
    EXPECT_TRUE(bar.isVisible());
    // The bar becomes visible at once, but starts fully transparent.
    EXPECT_EQ(bar.getAlpha(), 0.0f);
    ASSERT_TRUE(waitForAlpha(1.0f));

    // The scroll bar disappears at the eighth timer tick after the pointer has left it. If the pointer returns earlier,
    // the count starts again.
    for (int time = 0; time < 2; ++time)
    {
        moveTo({viewport, 390, 20});
        tick();
        moveAway();
        tick(7);
        EXPECT_TRUE(bar.isVisible());
    }
    tick();
    EXPECT_FALSE(bar.isVisible());
    // The bar is hidden as a component, but its picture must still be there, at full strength at
    // first.
    EXPECT_NEAR(getPixel({viewport, 396, 20}).getRed(), 0xae, 2);
    ASSERT_TRUE(waitForAlpha(0.0f));
    EXPECT_EQ(getPixel({viewport, 396, 20}), juce::Colours::black);

    // The scroll bar can be fully transparent one frame before the fade ends. So wait until nothing is repainted any
    // more.
    EXPECT_TRUE(waitUntil(
        [&]
        {
            // Once the fade has ended, idle ticks must not repaint anything.
            test::RepaintCounter repaints(page);
            tick(20);
            runFor(std::chrono::milliseconds(100));
            return repaints.count == 0;
        }));
}

TEST_F(ViewportTest, AResizeDuringAFadeLeavesTheBarAtTheEdge)
{
    moveTo({viewport, 396, 20});
    tick();
    viewport.setSize(300, 200);
    ASSERT_TRUE(waitForAlpha(1.0f));
    // The fade may change only the transparency. If it also restored the bounds that the bar had
    // at its start, the bar would end at x = 392 instead of 300 - 8 = 292.
    EXPECT_EQ(bar.getBounds(), Area(292, 0, 8, 200));

    tick(8);
    viewport.setSize(350, 250);
    ASSERT_TRUE(waitForAlpha(0.0f));
    EXPECT_EQ(bar.getBounds(), Area(342, 0, 8, 250));
}

TEST_F(ViewportTest, TheMouseWheelOnlyScrollsAlongPermittedAxes)
{
    struct Case
    {
        bool vertical, horizontal, withoutBars;
        int held;
        Point position;
        int passedOn;
    };
    content.setSize(2000, 2000);
    // Shift scrolls sideways only if the horizontal axis takes the wheel. The page receives the
    // event only if no axis takes the wheel or Ctrl is pressed.
    for (const auto& [vertical, horizontal, withoutBars, held, position, passedOn] :
         {Case{true, true, false, 0, {0, 88}, 0},
          {true, true, false, test::shift, {88, 0}, 0},
          {true, false, false, test::shift, {0, 88}, 0},
          {false, true, false, 0, {88, 0}, 0},
          {false, false, true, 0, {0, 88}, 0},
          {false, false, false, 0, {}, 1},
          {true, true, false, test::ctrl, {}, 1}})
    {
        // Each case must start at the corner, because the wheel moves the view relative to its
        // current position.
        viewport.setViewPosition(0, 0);
        viewport.setScrollBarsShown(vertical, horizontal, withoutBars, withoutBars);
        turnWheel(viewport, -1, held);
        EXPECT_EQ(viewport.getViewPosition().toString(), position.toString());
        EXPECT_EQ(std::exchange(page.wheelTurns, 0), passedOn);
    }
}

TEST_F(ViewportTest, ContentThatFitsReturnsToTheCornerAndConsumesWheelEvents)
{
    // The content is exactly as wide as the view, so x is clamped to 0.
    viewport.setViewPosition(50, 5000);
    EXPECT_EQ(viewport.getViewPosition(), Point(0, 1700));
    content.setSize(400, 1000);
    EXPECT_EQ(viewport.getViewPosition(), Point(0, 700));
    content.setSize(300, 200);
    // All of the content is visible now, so this turn moves nothing. The viewport still uses it
    // up, so that the page doesn't scroll instead.
    turnWheel(content, -1);
    EXPECT_EQ(viewport.getViewArea(), Area(0, 0, 300, 200));
    EXPECT_EQ(page.wheelTurns, 0);
    EXPECT_FALSE(bar.isVisible());
}

TEST_F(ViewportTest, KeysAndTheThumbScrollWhileTheBarShows)
{
    // The click gives the viewport the keyboard focus, so the first key press fails to scroll only
    // because the bar is hidden.
    click(viewport);
    pressKey(juce::KeyPress::downKey);
    EXPECT_EQ(viewport.getViewPositionY(), 0);

    moveTo({viewport, 396, 20});
    tick();
    pressKey(juce::KeyPress::downKey);
    EXPECT_EQ(viewport.getViewPositionY(), 32);
    // The drag is longer than the bar itself, so the thumb must stop at the end of its way.
    dragBy({viewport, 396, 20}, 0, 350);
    EXPECT_EQ(viewport.getViewPositionY(), 1700);
}

TEST_F(ViewportTest, ScrollingIsOnlyAnimatedIfAnimationIsEnabled)
{
    viewport.setViewPositionProportionately(0.0, 0.5, true);
    EXPECT_EQ(viewport.getViewPositionY(), 850);

    viewport.animateMoves = true;
    viewport.setViewPosition(0, 100, true);
    // The animation moves the content only after the call has returned, so the old position is
    // still in effect here.
    EXPECT_EQ(viewport.getViewPositionY(), 850);
    EXPECT_TRUE(waitUntil([&] { return viewport.getViewPositionY() == 100; }));
}

TEST_F(ViewportTest, DraggingScrollsOnlyIfScrollOnDragIsEnabled)
{
    dragBy(viewport, 0, -50);
    EXPECT_EQ(viewport.getViewPositionY(), 0);

    viewport.setScrollOnDragEnabled(true);
    press(viewport);
    moveBy(0, -8);
    EXPECT_FALSE(viewport.isCurrentlyScrollingOnDrag());
    moveBy(0, -42);
    // The first 8 pixels don't start the drag, but they count once it has begun: the view moves by
    // 8 + 42 = 50.
    EXPECT_EQ(viewport.getViewPositionY(), 50);
    release();
    EXPECT_FALSE(viewport.isCurrentlyScrollingOnDrag());
}

TEST_F(ViewportTest, DeletesOnlyTheContentThatItOwns)
{
    const juce::Component::SafePointer owned(new juce::Component);
    viewport.setViewedComponent(owned);
    EXPECT_EQ(content.getParentComponent(), nullptr);
    {
        juce::Component borrowed;
        viewport.setViewedComponent(&borrowed, false);
        EXPECT_TRUE(owned == nullptr);
    }
    // The borrowed content was destroyed while the viewport still showed it, so this layout update
    // must work without content.
    viewport.setSize(100, 100);
    EXPECT_EQ(viewport.getViewedComponent(), nullptr);
}

} // namespace
} // namespace Sampler
