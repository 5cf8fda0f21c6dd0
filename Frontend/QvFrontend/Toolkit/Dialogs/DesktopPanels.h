// Finds the part of a monitor that isn't covered by the panels of the desktop, so that windows don't open behind them.

#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Sampler
{

struct DesktopPanels
{
    /// The areas that the windows of the panels reserve at the edges of the screen. Empty in GNOME, because its panel
    /// has no window.
    std::vector<juce::Rectangle<int>> reservedAreas;
    /// The area without panels: a single rectangle for all monitors together. So a panel on one monitor may also cut
    /// off a part of another monitor. Empty if the window manager doesn't report it.
    juce::Rectangle<int> workArea;
};

/// Asks the X server for the panels.
DesktopPanels findPanels();

/// Returns the part of the monitor that isn't covered by panels.
juce::Rectangle<int> withoutPanels(juce::Rectangle<int> monitor, const DesktopPanels& panels);

} // namespace Sampler
