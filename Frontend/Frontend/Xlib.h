// Finds functions of Xlib that JUCE doesn't offer.

#pragma once

#include <juce_core/juce_core.h>

namespace Sampler
{

/// Returns null if the function doesn't exist. The player isn't linked with Xlib, so that it can start on systems
/// without this library. JUCE loads the library at run time.
template <typename Function>
Function* findInXlib(const char* name)
{
    static juce::DynamicLibrary xlib("libX11.so.6");
    return reinterpret_cast<Function*>(xlib.getFunction(name));
}

} // namespace Sampler
