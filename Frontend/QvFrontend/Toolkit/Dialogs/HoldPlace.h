// Prevents a new window from jumping to another position.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Call this as soon as the window is visible.
///
/// When JUCE paints a window for the first time, it also moves the window to the position that it has last read from
/// the X server. While the window manager is still adding a frame to the window, JUCE reads the position (0, 0). So
/// this function paints the window at once, before JUCE can read the wrong position.
inline void holdPlace(juce::Component& window)
{
    window.repaint();
    if (auto* peer = window.getPeer())
        peer->performAnyPendingRepaintsNow();
}

} // namespace Sampler
