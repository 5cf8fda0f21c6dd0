// A window that its window manager has maximised.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// JUCE would take the whole screen for a window without a title bar. Only the window manager knows what the desktop's
/// panels leave, and the size to return to.
void setMaximised(const juce::ComponentPeer& window, bool shouldBeMaximised);
/// The user may also have done it with the window manager's own means.
bool isMaximised(const juce::ComponentPeer& window);

} // namespace Sampler
