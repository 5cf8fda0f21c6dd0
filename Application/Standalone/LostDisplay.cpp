#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "Standalone/LostDisplay.h"

#include "Frontend/Xlib.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

void quitWhenDisplayIsLost()
{
    if (auto* const setExitHandler = findInXlib<decltype(XSetIOErrorExitHandler)>("XSetIOErrorExitHandler"))
        // This handler replaces the one that ends the process. It does nothing, because JUCE's error handler has
        // already ended the message loop.
        setExitHandler(
            juce::XWindowSystem::getInstance()->getDisplay(), [](Display*, void*) {}, nullptr);
}

} // namespace Sampler
