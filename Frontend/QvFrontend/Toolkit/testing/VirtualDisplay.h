// For tests: an X server of the process's own, with a pointer and a keyboard that nobody else moves.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace test::display
{

/// Wide enough for three large windows side by side.
inline constexpr int width = 6600, height = 1440;

/// Starts the server, once, and points $DISPLAY at it. It ends with the process. Call it before JUCE opens a display.
/// Without shared memory a paint is never put off until the server has answered the last one.
void start(bool withSharedMemory = false);
/// Whether a window manager works there. Doesn't need JUCE.
bool isManaged();

// What follows goes through JUCE's own connection, and is only queued until deliverEvents().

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
/// Holds these of Shift, Ctrl and Alt, and releases the others.
void setModifiers(juce::ModifierKeys modifiers);
/// Takes a juce::KeyPress's code or an ASCII character.
void setKey(int keyCode, bool isDown);
/// By its place on the keyboard, in X's numbers: what it types depends on the layout.
void setKeyAt(int place, bool isDown);
/// "us" at first.
void setKeyboardLayout(const juce::String& name);
bool needsShift(int keyCode);
/// Releases every button and key.
void releaseAll();

/// As a window manager does, also when a window inside has the focus.
void focus(const juce::Component& window);
/// One of those numbers by which windows and their manager tell each other what they want.
void setProperty(const juce::Component& window, const char* name, const std::vector<long>& values);
/// Whether a window manager is asked to keep the one over the other.
bool isKeptOver(const juce::Component& upper, const juce::Component& lower);
/// The X server's resources, as a desktop sets them.
void setResources(const std::string& lines);

/// Waits until the server has carried out all requests, and hands their events to the windows. False if there were
/// none.
bool deliverEvents();

/// What the server has in the window at this place, which may be of another program's window inside it. Not read from
/// the screen: a window manager that composes it may be late.
juce::Colour getPixel(const juce::Component& window, juce::Point<int> position);

} // namespace test::display
