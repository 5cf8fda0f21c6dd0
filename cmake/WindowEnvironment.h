// Changes how JUCE reads the environment variable DISPLAY. The build includes this header before the module
// juce_gui_basics.

#pragma once

#include <cstdlib>
#include <string_view>

/// Does the same as getenv(). But if DISPLAY isn't set, returns the name of a display that doesn't exist. Otherwise,
/// JUCE would connect to the X server ":0", which may belong to another user. If that server ended, the player would
/// end too.
inline const char* getWindowEnvironment(const char* name)
{
    const char* const value = std::getenv(name);
    return value == nullptr && std::string_view(name) == "DISPLAY" ? ":none" : value;
}

#define getenv getWindowEnvironment
