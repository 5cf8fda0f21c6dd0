// For tests: a window manager on the process's own X server.

#pragma once

#include "QvFrontend/Toolkit/testing/VirtualDisplay.h"
#include "support/Wait.h"

namespace test
{

/// Make it before the screen: JUCE looks only once for what a window manager offers.
struct WindowManager
{
    explicit WindowManager(const juce::StringArray& command)
    {
        display::start();
        if (!process.start(command, 0) || !waitUntil(display::isManaged))
            throw std::runtime_error("No window manager: " + command.joinIntoString(" ").toStdString());
    }

    ~WindowManager() { process.kill(); }

    juce::ChildProcess process;
};

/// GNOME's. It needs no session bus, and takes no names on the user's.
struct Gnome : WindowManager
{
    Gnome() : WindowManager({"env", "DBUS_SESSION_BUS_ADDRESS=disabled:", "mutter", "--x11"}) {}
};

} // namespace test
