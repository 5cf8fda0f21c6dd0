// Reads how much the user's desktop enlarges all windows.

#pragma once

namespace Sampler
{

/// Returns the factor by which the stand-alone player has to enlarge its windows, such as 1.25 or 1.5. If the factor of
/// the desktop is a whole number, JUCE already applies it, and this function returns 1. It also returns 1 if there is
/// no display.
float getDesktopScale();

} // namespace Sampler
