/*
 * Drives the stand-alone window through maximising, restoring, minimising, closing and focus
 * changes on a test display, and checks pixels of its icon. The window manager applies such
 * changes asynchronously, so the tests trigger an action and then wait on the screen until the
 * expected bounds or state appear. The order of the locals matters: they are destroyed in reverse,
 * so a window, which owns the editor, goes before the player whose processor that editor belongs
 * to.
 */
#include "Standalone/StandaloneWindow.h"

#include "Backend/Console/Reporting.h"
#include "QvFrontend/Toolkit/testing/Screen.h"
#include "QvFrontend/Toolkit/testing/WindowManager.h"
#include "Standalone/StandalonePlayer.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

/// A panel of the desktop at the upper edge of the screen.
struct Panel : juce::Component
{
    static constexpr int height = 40;

    // The strut lists the reserved space at the left, right, top and bottom edges, so {0, 0, 40,
    // 0} keeps 40 pixels free at the top. It is a property of the native window, which exists only
    // after addToDesktop().
    Panel()
    {
        setBounds(0, 0, 100, height);
        addToDesktop(0);
        test::display::setProperty(*this, "_NET_WM_STRUT", {0, 0, height, 0});
        setVisible(true);
    }
};

TEST(StandaloneWindow, TheHeaderButtonsMaximiseMinimiseAndCloseTheWindow)
{
    const test::WindowManager manager({"openbox"});
    test::Screen screen;
    const Panel panel;
    StandalonePlayer player;
    // Declared before the window, because the window's callback refers to it until the window is
    // destroyed.
    int closeRequests = 0;
    StandaloneWindow window(player.getProcessor(), [&] { ++closeRequests; });
    const auto press = [&](const char* name) { test::findIn<juce::Button>(window, name).triggerClick(); };
    ASSERT_TRUE(screen.waitUntil([&] { return window.getPeer()->isFocused(); }));
    const auto normalBounds = window.getBounds();
    // Compares the content instead of the window. Both have the same bounds in the normal state,
    // because the window's border is empty.
    const auto waitForBounds = [&](juce::Rectangle<int> bounds)
    { return screen.waitUntil([&] { return window.getContentComponent()->getScreenBounds() == bounds; }); };

    press("Maximise");
    EXPECT_TRUE(waitForBounds({0, Panel::height, test::display::width, test::display::height - Panel::height}));
    press("Maximise");
    EXPECT_TRUE(waitForBounds(normalBounds));
    // The callback only counts, so the window stays open and can still be minimised afterwards.
    press("Close Window");
    EXPECT_TRUE(screen.waitUntil([&] { return closeRequests == 1; }));
    press("Minimise");
    EXPECT_TRUE(screen.waitUntil([&] { return window.isMinimised(); }));
}

TEST(StandaloneWindow, AMaximisedWindowCanBeRestoredAfterThreeIdleSeconds)
{
    const test::Gnome manager;
    test::Screen screen;
    StandalonePlayer player;
    StandaloneWindow window(player.getProcessor(), [] {});
    ASSERT_TRUE(screen.waitUntil([&] { return window.getPeer()->isFocused(); }));
    const auto normalBounds = window.getBounds();
    const juce::Rectangle fullBounds(test::display::width, test::display::height);
    const auto toggleTo = [&](juce::Rectangle<int> bounds)
    {
        test::findIn<juce::Button>(window, "Maximise").triggerClick();
        return screen.waitUntil([&] { return window.getBounds() == bounds; });
    };

    ASSERT_TRUE(toggleTo(fullBounds));
    // After some time, JUCE frees the buffer in which it draws the window. Don't use Screen::waitUntil() to wait for
    // this moment, because it would keep the buffer in use.
    juce::MessageManager::getInstance()->runDispatchLoopUntil(4000);
    // Forces the window to draw again after the idle time, before it is restored.
    window.repaint();
    screen.settle();
    EXPECT_TRUE(toggleTo(normalBounds));
    EXPECT_TRUE(toggleTo(fullBounds));
    EXPECT_TRUE(toggleTo(normalBounds));
}

TEST(StandaloneWindow, AMaximisedWindowFitsTheScreenAfterItWasMinimised)
{
    const test::WindowManager manager({"openbox"});
    test::Screen screen;
    StandalonePlayer player;
    StandaloneWindow window(player.getProcessor(), [] {});
    ASSERT_TRUE(screen.waitUntil([&] { return window.getPeer()->isFocused(); }));
    // A maximised window must start at `top` and also lose that much height. With a top of 40, it
    // is 40 pixels lower and 40 pixels shorter than the display.
    const auto waitForTop = [&](int top)
    {
        const juce::Rectangle bounds(0, top, test::display::width, test::display::height - top);
        return screen.waitUntil([&] { return window.getContentComponent()->getScreenBounds() == bounds; });
    };
    test::findIn<juce::Button>(window, "Maximise").triggerClick();
    ASSERT_TRUE(waitForTop(0));
    window.setMinimised(true);
    ASSERT_TRUE(screen.waitUntil([&] { return window.isMinimised(); }));

    // The available space changes, as if the user had connected another monitor.
    const Panel panel;
    // Wait until the minimised window has been moved below the panel. If it were restored earlier,
    // the test might not cover a change that happened entirely while it was minimised.
    ASSERT_TRUE(screen.waitUntil([&] { return window.getPeer()->getBounds().getY() == Panel::height; }));
    window.setMinimised(false);
    EXPECT_TRUE(waitForTop(Panel::height));
}

TEST(StandaloneWindow, ItsIconIsDrawnWithRoundCorners)
{
    // This test has no Screen, so it initialises JUCE itself before drawing.
    const juce::ScopedJuceInitialiser_GUI juce;
    const auto icon = drawPlayerIcon();
    EXPECT_EQ(icon.getPixelAt(64, 64), juce::Colour(0xffecaf23));
    EXPECT_TRUE(icon.getPixelAt(0, 0).isTransparent());
}

TEST(StandaloneWindow, ItGetsTheKeyboardFocusWhenAStartupMessageIsClosed)
{
    test::Screen screen;
    StandalonePlayer player;
    report(ConsoleMessageSeverity::ERROR, "Audio Device", "No sound server is responding.", "");
    StandaloneWindow window(player.getProcessor(), [] {});
    auto& dialog = screen.getDialog();
    // The dialog must have the focus first. Otherwise, the last check could pass without the focus
    // ever moving from the dialog to the window.
    ASSERT_TRUE(screen.waitUntil([&] { return dialog.getPeer()->isFocused(); }));
    screen.answer("Close");
    EXPECT_TRUE(screen.waitUntil([&] { return window.getPeer()->isFocused(); }));
}

} // namespace
} // namespace Sampler
