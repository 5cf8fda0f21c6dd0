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

TEST(StandaloneWindow, TheHeaderButtonsMaximiseMinimiseAndCloseTheWindow)
{
    const test::WindowManager manager({"openbox"});
    test::Screen screen;
    constexpr int panelHeight = 40;
    juce::Component panel;
    panel.setBounds(0, 0, 100, panelHeight);
    panel.addToDesktop(0);
    test::display::setProperty(panel, "_NET_WM_STRUT", {0, 0, panelHeight, 0});
    panel.setVisible(true);
    StandalonePlayer player;
    int closeRequests = 0;
    StandaloneWindow window(player.getProcessor(), [&] { ++closeRequests; });
    const auto press = [&](const char* name) { test::findIn<juce::Button>(window, name).triggerClick(); };
    ASSERT_TRUE(screen.waitUntil([&] { return window.getPeer()->isFocused(); }));
    const auto normalBounds = window.getBounds();
    const auto waitForBounds = [&](juce::Rectangle<int> bounds)
    { return screen.waitUntil([&] { return window.getContentComponent()->getScreenBounds() == bounds; }); };

    press("Maximise");
    EXPECT_TRUE(waitForBounds({0, panelHeight, test::display::width, test::display::height - panelHeight}));
    press("Maximise");
    EXPECT_TRUE(waitForBounds(normalBounds));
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
    window.repaint();
    screen.settle();
    EXPECT_TRUE(toggleTo(normalBounds));
    EXPECT_TRUE(toggleTo(fullBounds));
    EXPECT_TRUE(toggleTo(normalBounds));
}

TEST(StandaloneWindow, ItsIconIsDrawnWithRoundCorners)
{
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
    ASSERT_TRUE(screen.waitUntil([&] { return dialog.getPeer()->isFocused(); }));
    screen.answer("Close");
    EXPECT_TRUE(screen.waitUntil([&] { return window.getPeer()->isFocused(); }));
}

} // namespace
} // namespace Sampler
