#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "DisplayErrors.h"

#include "Frontend/Xlib.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <X11/Xproto.h>

namespace
{

/// A function that Xlib calls for each error that the X server reports. If it returns false, Xlib doesn't call the
/// error handler of the process.
using Translator = Bool (*)(Display*, XErrorEvent*, xError*);
using SetTranslator = Translator(Display*, int errorCode, Translator);

constexpr int lastErrorCode = 255;

} // namespace

void ignoreDisplayErrors()
{
    Display* const connection = juce::XWindowSystem::getInstance()->getDisplay();
    auto* const setTranslator = Sampler::findInXlib<SetTranslator>("XESetWireToError");
    if (connection == nullptr || setTranslator == nullptr)
        return;
    for (int code = 1; code <= lastErrorCode; ++code)
        setTranslator(connection, code, [](Display*, XErrorEvent*, xError*) -> Bool { return False; });
}
