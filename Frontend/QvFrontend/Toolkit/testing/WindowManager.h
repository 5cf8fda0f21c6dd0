// For tests: runs a window manager on the X server of the test.

#pragma once

#include "QvFrontend/Toolkit/testing/VirtualDisplay.h"
#include "support/Wait.h"

namespace test
{

/// Create this object before the Screen, because JUCE checks only once what the window manager supports.
struct WindowManager
{
    explicit WindowManager(const juce::StringArray& command)
    {
        display::start();
        if (!process.start(command, 0) || !waitUntil(display::isManaged))
            throw std::runtime_error("Can't start the window manager: " + command.joinIntoString(" ").toStdString());
    }

    ~WindowManager() { process.kill(); }

    juce::ChildProcess process;
};

/// Runs GNOME's window manager. It doesn't connect to the session bus, so it doesn't disturb the user's desktop.
struct Gnome : WindowManager
{
    Gnome() : WindowManager({"env", "DBUS_SESSION_BUS_ADDRESS=disabled:", "mutter", "--x11"}) {}
};

} // namespace test
