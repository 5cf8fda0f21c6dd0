#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "QvFrontend/Keyboard/AutoRepeat.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

void stopReleasesOfHeldKeys()
{
    auto* display = juce::XWindowSystem::getInstance()->getDisplay();
    if (display == nullptr)
        return;

    // Xlib isn't linked, so that the player starts without it. JUCE has loaded it, but doesn't offer this call.
    juce::DynamicLibrary xlib("libX11.so.6");
    if (auto* function = xlib.getFunction("XkbSetDetectableAutoRepeat"))
        reinterpret_cast<decltype(&XkbSetDetectableAutoRepeat)>(function)(display, True, nullptr);
}

} // namespace Sampler
