#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "Standalone/LostDisplay.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

void outliveDisplay()
{
    static juce::DynamicLibrary xlib("libX11.so.6");
    using Setter = decltype(XSetIOErrorExitHandler);
    if (auto* const setExitHandler = reinterpret_cast<Setter*>(xlib.getFunction("XSetIOErrorExitHandler")))
        // JUCE's own handler, which runs before, ends the loop.
        setExitHandler(
            juce::XWindowSystem::getInstance()->getDisplay(), [](Display*, void*) {}, nullptr);
}

} // namespace Sampler
