// Tests what happens if the user connects a monitor or changes the scale of the desktop while the program is running.
// Without cmake/juce-patches/monitors.patch, menus would open in the wrong places, and clicks would miss their targets.

#include "QvFrontend/Commander/QvCommanderWindow.h"
#include "QvFrontend/Toolkit/Dialogs/QvDialogWindow.h"
#include "QvFrontend/Toolkit/testing/Screen.h"
#include "QvFrontend/Toolkit/testing/VirtualDisplay.h"

#include <gtest/gtest.h>

#include <X11/Xatom.h>
#include <X11/extensions/Xrandr.h>

namespace
{

/// Plays the role of the desktop. Create it before the Screen, because JUCE examines the desktop when it opens the
/// display.
class FakeDesktop
{
public:
    /// At the start, there is a single monitor. It covers the left quarter of the display.
    FakeDesktop()
    {
        test::display::start();
        connection.reset(XOpenDisplay(nullptr));
        root = XDefaultRootWindow(connection.get());
        int count = 0;
        monitor.reset(XRRGetMonitors(connection.get(), root, True, &count));
        monitor->width = test::display::width / 4;
        setMonitor("left");

        settingsOwner = XCreateSimpleWindow(connection.get(), root, 0, 0, 1, 1, 0, 0, 0);
        XSetSelectionOwner(connection.get(), findAtom("_XSETTINGS_S0"), settingsOwner, CurrentTime);
        XSync(connection.get(), False);
    }

    void connectRightMonitor()
    {
        monitor->x = std::exchange(monitor->width, test::display::width * 3 / 4);
        monitor->noutput = 0;
        setMonitor("right");
    }

    void removeRightMonitor()
    {
        XRRDeleteMonitor(connection.get(), root, findAtom("right"));
        XSync(connection.get(), False);
    }

    /// Sets the scale as desktops do, with the XSETTINGS protocol.
    void setScale(std::uint32_t scale)
    {
        // JUCE only reads the scale if there is a window manager with this property.
        constexpr std::array<long, 4> workArea{0, 0, test::display::width, test::display::height};
        XChangeProperty(connection.get(), root, findAtom("_NET_WORKAREA"), XA_CARDINAL, 32, PropModeReplace,
                        reinterpret_cast<const unsigned char*>(workArea.data()), workArea.size());

        struct
        {
            std::uint32_t byteOrder = LSBFirst, serial = 0, count = 1;
            std::uint16_t type = 0, nameLength = 23;
            char name[24] = "Gdk/WindowScalingFactor";
            std::uint32_t lastChange, value;
        } const settings{.lastChange = scale, .value = scale};
        const auto property = findAtom("_XSETTINGS_SETTINGS");
        XChangeProperty(connection.get(), settingsOwner, property, property, 8, PropModeReplace,
                        reinterpret_cast<const unsigned char*>(&settings), sizeof settings);
        XSync(connection.get(), False);
    }

private:
    Atom findAtom(const char* name) const { return XInternAtom(connection.get(), name, False); }

    void setMonitor(const char* name)
    {
        monitor->name = findAtom(name);
        XRRSetMonitor(connection.get(), root, monitor.get());
        XSync(connection.get(), False);
    }

    std::unique_ptr<Display, decltype(&XCloseDisplay)> connection{nullptr, XCloseDisplay};
    std::unique_ptr<XRRMonitorInfo, decltype(&XRRFreeMonitors)> monitor{nullptr, XRRFreeMonitors};
    Window root = None, settingsOwner = None;
};

struct MonitorsTest : testing::Test
{
    MonitorsTest()
    {
        // JUCE ignores the scale of the desktop in plug-ins. So make it treat this program as a stand-alone
        // application.
        juce::JUCEApplicationBase::createInstance = []() -> juce::JUCEApplicationBase* { return nullptr; };
        box.addItemList({"One", "Two"}, 1);
    }

    ~MonitorsTest() override { juce::JUCEApplicationBase::createInstance = nullptr; }

    FakeDesktop desktop;
    test::Screen screen;
    juce::ComboBox box;
};

TEST_F(MonitorsTest, MenusOpenBesideTheMouseOnAMonitorThatWasConnectedLater)
{
    desktop.connectRightMonitor();
    screen.show(box, 1000, 40);
    screen.click(box);
    const auto mouse = juce::Desktop::getMousePosition();
    const auto menu = screen.getDialog().getScreenBounds();
    EXPECT_LT(menu.getConstrainedPoint(mouse).getDistanceFrom(mouse), box.getHeight());
}

TEST_F(MonitorsTest, ADialogMovesToTheRemainingMonitorAndStaysOpen)
{
    desktop.connectRightMonitor();
    screen.show(box, 1000, 40);
    juce::Component content;
    // The remaining monitor is smaller than the dialog.
    content.setSize(test::display::width / 3, 100);
    const juce::Rectangle placeOnRightMonitor(test::display::width / 2, 100, 10, 10);
    const auto dialog = Sampler::QvDialogWindow::launchAsynchronously(content, placeOnRightMonitor, nullptr);
    dialog->setCreationTime({});
    const int width = dialog->getWidth();
    desktop.removeRightMonitor();
    EXPECT_TRUE(screen.waitUntil([&] { return dialog->getX() == 0; }));
    EXPECT_EQ(dialog->getWidth(), width);
    // JUCE calls this function if the window manager moves the player to the remaining monitor.
    dialog->inputAttemptWhenModal();
    screen.settle();
    EXPECT_TRUE(dialog->isVisible());
}

TEST_F(MonitorsTest, TheCommandWindowOpensOverThePlayer)
{
    desktop.connectRightMonitor();
    screen.show(box, 1000, 40);
    Sampler::QvCommanderWindow window;
    window.toggle(box);
    EXPECT_GT(window.getX(), test::display::width / 4);
    window.toggle(box);
    desktop.removeRightMonitor();
    screen.settle();
    window.toggle(box);
    EXPECT_LT(window.getX(), test::display::width / 4);
}

TEST_F(MonitorsTest, ClicksReachTheirTargetsAfterTheScaleOfTheDesktopHasChanged)
{
    screen.show(box, 1000, 40);
    desktop.setScale(2);
    screen.settle();
    // If the scale of the window changes too, it does so at the next movement.
    box.getTopLevelComponent()->setTopLeftPosition(100, 100);
    screen.click(box);
    EXPECT_TRUE(screen.isMenuOpen());
}

} // namespace
