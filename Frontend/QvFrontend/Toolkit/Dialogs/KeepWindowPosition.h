// Prevents a new window from jumping to another position.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Call this as soon as the window is visible.
///
/// When JUCE paints a window for the first time, it moves the window to the position that it has last read from the X
/// server. This position is (0, 0) while the window manager is adding a frame. So this function paints the window at
/// once, before JUCE can read the wrong position.
inline void keepWindowPosition(juce::Component& window)
{
    window.repaint();
    if (auto* peer = window.getPeer())
        peer->performAnyPendingRepaintsNow();
}

} // namespace Sampler
