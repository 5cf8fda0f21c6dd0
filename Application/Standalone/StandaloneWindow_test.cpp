#include "Standalone/StandaloneWindow.h"

#include "Backend/Console/Reporting.h"
#include "QvFrontend/Toolkit/testing/Screen.h"
#include "QvFrontend/Toolkit/testing/VirtualDisplay.h"
#include "Standalone/StandalonePlayer.h"
#include "support/Wait.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

/// Make it before the screen: JUCE looks only once for what a window manager offers.
struct WindowManager
{
    WindowManager()
    {
        test::display::start();
        const juce::TemporaryFile ready;
        const auto path = ready.getFile().getFullPathName();
        process.start(juce::StringArray{"openbox", "--startup", "touch " + path}, 0);
        EXPECT_TRUE(test::waitUntil([&] { return ready.getFile().exists(); }));
    }

    ~WindowManager() { process.kill(); }

    juce::ChildProcess process;
};

TEST(StandaloneWindow, TheHeaderMaximisesClosesAndMinimisesIt)
{
    const WindowManager manager;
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

TEST(StandaloneWindow, ItHasTheKeysOnceAMessageFromTheStartIsClosed)
{
    test::Screen screen;
    StandalonePlayer player;
    report(ConsoleMessageSeverity::ERROR, "Audio Device", "No sound server answers.", "");
    StandaloneWindow window(player.getProcessor(), [] {});
    auto& dialog = screen.getDialog();
    ASSERT_TRUE(screen.waitUntil([&] { return dialog.getPeer()->isFocused(); }));
    screen.answer("Close");
    EXPECT_TRUE(screen.waitUntil([&] { return window.getPeer()->isFocused(); }));
}

} // namespace
} // namespace Sampler
