#include "QvFrontend/Toolkit/Dialogs/QvDialogWindow.h"

#include "QvFrontend/Toolkit/Dialogs/CallOutPlacement.h"
#include "QvFrontend/Toolkit/testing/Screen.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

TEST(CallOutPlacement, TakesTheNearestSideThatFits)
{
    const struct
    {
        int width, height;
        juce::Point<int> target;
        const char* bounds;
    } cases[]{{202, 102, {100, 100}, "19 120 202 102"},
              {202, 102, {100, 770}, "19 668 202 102"},
              {202, 102, {900, 400}, "798 420 202 102"},
              {102, 202, {400, 400}, "440 309 102 202"},
              {102, 202, {950, 400}, "848 309 102 202"}};
    for (const auto& [width, height, target, bounds] : cases)
        EXPECT_EQ(placeBeside(width, height, juce::Rectangle(40, 20) + target, {1000, 800}).toString(), bounds);
}

struct DialogWindow : testing::Test
{
    DialogWindow()
    {
        content.setSize(200, 100);
        screen.show(page, 1000, 800);
    }

    void open()
    {
        window = QvDialogWindow::launchAsynchronously(content, {100, 100, 40, 20}, &page);
        screen.settle();
    }

    void setAge(juce::RelativeTime age) { window->setCreationTime(juce::Time::getCurrentTime() - age); }

    test::Screen screen;
    juce::Component page, content;
    std::unique_ptr<QvDialogWindow> window;
};

TEST_F(DialogWindow, TheClickThatOpenedItDoesNotCloseIt)
{
    open();
    EXPECT_EQ(window->getBounds(), juce::Rectangle(19, 120, 202, 102));

    setAge(juce::RelativeTime::hours(-1));
    screen.click({page, 110, 110});
    EXPECT_TRUE(window->isCurrentlyModal());

    setAge(juce::RelativeTime::milliseconds(201));
    screen.click({page, 110, 110});
    EXPECT_FALSE(window->isCurrentlyModal());
    EXPECT_FALSE(window->isVisible());
}

TEST_F(DialogWindow, AClickElsewhereAndEscapeCloseItAtOnce)
{
    open();
    setAge(juce::RelativeTime::hours(-1));
    screen.click(content);
    EXPECT_TRUE(window->isVisible());
    screen.click({page, 600, 600});
    EXPECT_FALSE(window->isVisible());

    open();
    screen.pressKey(juce::KeyPress::escapeKey);
    EXPECT_FALSE(window->isVisible());
}

TEST_F(DialogWindow, TheWindowManagerDoesNotCloseItAsItOpens)
{
    open();
    screen.moveTo({page, 600, 600});
    for (const int hours : {-1, 1})
    {
        setAge(juce::RelativeTime::hours(hours));
        window->inputAttemptWhenModal();
        EXPECT_EQ(window->isVisible(), hours < 0);
    }
}

TEST_F(DialogWindow, OnTheDesktopItHasTheRequestedBoundsAndMayBeDeletedWhileOpen)
{
    const auto bounds = juce::Rectangle(380, 190) + page.getScreenPosition().translated(50, 60);
    window = QvDialogWindow::initialiseWindowAndLaunchAsync(bounds, content, juce::Colour(0xffc9c9c9), nullptr);
    screen.settle();
    EXPECT_EQ(window->getScreenBounds(), bounds);
    EXPECT_EQ(screen.getPixel({*window, 300, 150}), juce::Colour(0xffc9c9c9));

    window.reset();
    screen.runFor(std::chrono::milliseconds(250));
    EXPECT_EQ(juce::Component::getNumCurrentlyModalComponents(), 0);
    EXPECT_EQ(content.getParentComponent(), nullptr);
}

} // namespace
} // namespace Sampler
