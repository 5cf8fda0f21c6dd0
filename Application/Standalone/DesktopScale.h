// Reads how much the user's desktop enlarges all windows.

#pragma once

namespace Sampler
{

/// Returns the scale factor that the stand-alone player has to apply itself, such as 1.25 or 1.5. JUCE only applies
/// whole factors, and this function then returns 1. It also returns 1 if there is no display.
float getDesktopScale();

} // namespace Sampler
