// The functions behind the maximise button in the header bar.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Maximises the window or restores its previous size. JUCE's own function isn't used: it would cover the whole screen
/// if the window has no title bar. Only the window manager knows how much space the desktop's panels leave.
void setMaximised(const juce::ComponentPeer& window, bool shouldBeMaximised);
/// Asks the window manager, because the user can also maximise the window in other ways, for example with a keyboard
/// shortcut.
bool isMaximised(const juce::ComponentPeer& window);

} // namespace Sampler
