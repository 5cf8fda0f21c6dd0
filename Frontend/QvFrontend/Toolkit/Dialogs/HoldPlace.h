// Keeps a new window where it was put.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Call it as soon as the window is visible. With its first paint JUCE sends the server the position that it has read
/// last, and that is the screen's corner while the window manager builds the frame. So this paints before it can read.
inline void holdPlace(juce::Component& window)
{
    window.repaint();
    if (auto* peer = window.getPeer())
        peer->performAnyPendingRepaintsNow();
}

} // namespace Sampler
