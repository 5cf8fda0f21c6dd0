// Finds functions of Xlib that JUCE doesn't offer.

#pragma once

#include <juce_core/juce_core.h>

namespace Sampler
{

/// Returns null if the system doesn't have this function. Loads Xlib at run time instead of linking it, so that the
/// player can start on systems without this library.
template <typename Function>
Function* findInXlib(const char* name)
{
    static juce::DynamicLibrary xlib("libX11.so.6");
    return reinterpret_cast<Function*>(xlib.getFunction(name));
}

} // namespace Sampler
