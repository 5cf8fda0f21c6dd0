// For tests: runs a window manager on the X server of the test.

#pragma once

#include "QvFrontend/Toolkit/testing/VirtualDisplay.h"
#include "support/Files.h"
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

/// Runs Openbox, as if there was a panel at the lower edge of the screen.
struct Openbox : WindowManager
{
    explicit Openbox(int panelHeight, const TempDir& folder = {})
        : WindowManager({"openbox", "--config-file", writeConfiguration(folder / "rc.xml", panelHeight)})
    {
    }

private:
    static std::string writeConfiguration(const std::string& file, int panelHeight)
    {
        writeFile(file, "<openbox_config xmlns=\"http://openbox.org/3.4/rc\"><margins><bottom>" +
                            std::to_string(panelHeight) + "</bottom></margins></openbox_config>");
        return file;
    }
};

} // namespace test
