// The calls of Xlib that JUCE doesn't offer.

#pragma once

#include <juce_core/juce_core.h>

namespace Sampler
{

/// Null where there is none. JUCE has loaded Xlib, but the player isn't linked with it, so that it starts without it.
template <typename Function>
Function* findInXlib(const char* name)
{
    static juce::DynamicLibrary xlib("libX11.so.6");
    return reinterpret_cast<Function*>(xlib.getFunction(name));
}

} // namespace Sampler
