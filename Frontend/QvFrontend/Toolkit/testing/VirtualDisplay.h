// For tests: starts an X server for this process. Its pointer and keyboard are controlled only by the test.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace test::display
{

/// The size of the display. It is wide enough for three large windows side by side.
inline constexpr int width = 6600, height = 1440;

/// Starts the server, and sets $DISPLAY accordingly. Call this before JUCE opens a display. Further calls do nothing.
/// The server ends with the process.
///
/// With shared memory, JUCE delays a repaint until the server has finished the previous one. Most tests don't need
/// this.
void start(bool withSharedMemory = false);
/// Returns true if a window manager is running on this server. Works without JUCE's connection to the server.
bool isManaged();

// The following functions use JUCE's connection to the X server. They only queue their events. Call deliverEvents() to
// handle them.

enum class Button
{
    left = 1,
    middle,
    right,
    wheelUp,
    wheelDown
};

void movePointer(juce::Point<int> position);
void setButton(Button button, bool isDown);
/// Presses Shift, Ctrl and Alt if `modifiers` contains them, and releases them otherwise.
void setModifiers(juce::ModifierKeys modifiers);
/// `keyCode` is a key code of juce::KeyPress or an ASCII character.
void setKey(int keyCode, bool isDown);
/// `place` is an X key code, which stands for a place on the keyboard. The keyboard layout decides which character is
/// typed.
void setKeyAt(int place, bool isDown);
/// The default layout is "us".
void setKeyboardLayout(const juce::String& name);
bool needsShift(int keyCode);
/// Releases all mouse buttons and keys.
void releaseAll();

/// Gives the keyboard focus to this window, like a window manager does. If another window inside it has the focus, the
/// inner window loses it.
void focus(const juce::Component& window);
/// Sets an X property of the window. Applications and window managers use such properties to exchange information.
void setProperty(const juce::Component& window, const char* name, const std::vector<long>& values);
/// Returns true if `upper` has an X property that asks the window manager to keep it in front of `lower`.
bool isKeptOver(const juce::Component& upper, const juce::Component& lower);
/// Sets the X resources, in which a desktop stores settings such as the screen resolution.
void setResources(const std::string& lines);

/// Waits until the server has handled all requests, and passes the resulting events to JUCE's windows. Returns false if
/// there were no events.
bool deliverEvents();

/// Returns the colour that the window shows at this position. If an embedded window of another program covers the
/// position, this is the colour of the embedded window.
///
/// This function asks the X server for the content of the window and not of the screen, because some window managers
/// update the screen later.
juce::Colour getPixel(const juce::Component& window, juce::Point<int> position);

} // namespace test::display
