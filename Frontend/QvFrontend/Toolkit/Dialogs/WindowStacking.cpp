#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "QvFrontend/Toolkit/Dialogs/WindowStacking.h"

namespace Sampler
{
namespace
{

using namespace juce::XWindowSystemUtilities;

/// None for a child of the root.
Window findParent(Display* display, Window window)
{
    const auto& xlib = *juce::X11Symbols::getInstance();
    Window root = None, parent = None, *children = nullptr;
    unsigned int count = 0;
    xlib.xQueryTree(display, window, &root, &parent, &children, &count);
    if (children != nullptr)
        xlib.xFree(children);
    return parent != root ? parent : None;
}

/// The window manager marks the windows that it knows with WM_STATE. What lies around those is its own frame.
Window findManagedWindow(Display* display, Window window)
{
    const Atom state = Atoms::getCreating(display, "WM_STATE");
    if (GetXProperty(display, window, state, 0, 1, false, state).numItems > 0)
        return window;
    const Window parent = findParent(display, window);
    return parent != None ? findManagedWindow(display, parent) : window;
}

} // namespace

juce::Component* findFocusedWindow()
{
    for (int index = 0; index < juce::ComponentPeer::getNumPeers(); ++index)
        if (auto* peer = juce::ComponentPeer::getPeer(index); peer->isFocused())
            return &peer->getComponent();
    return nullptr;
}

void keepOver(juce::Component& dialog, juce::Component& opener)
{
    const auto upper = reinterpret_cast<Window>(dialog.getWindowHandle());
    const auto lower = reinterpret_cast<Window>(opener.getWindowHandle());
    if (upper == None || lower == None)
        return;

    const ScopedXLock lock;
    auto* const display = juce::XWindowSystem::getInstance()->getDisplay();
    const Window managed = findManagedWindow(display, lower);
    juce::X11Symbols::getInstance()->xChangeProperty(display, upper, XA_WM_TRANSIENT_FOR, XA_WINDOW, 32,
                                                     PropModeReplace, reinterpret_cast<const unsigned char*>(&managed),
                                                     1);
}

} // namespace Sampler
