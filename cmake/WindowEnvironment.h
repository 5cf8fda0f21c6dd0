// Included before JUCE's module for windows: what it reads in place of the environment.

#pragma once

#include <cstdlib>
#include <string_view>

/// Without $DISPLAY there is no display. JUCE would take the X server :0, which may be somebody else's, and end with
/// it.
inline const char* getWindowEnvironment(const char* name)
{
    const char* const value = std::getenv(name);
    return value == nullptr && std::string_view(name) == "DISPLAY" ? ":none" : value;
}

#define getenv getWindowEnvironment
