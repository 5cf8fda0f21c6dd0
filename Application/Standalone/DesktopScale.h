// How large the desktop wants the stand-alone player.

#pragma once

namespace Sampler
{

/// What JUCE doesn't do by itself: it knows whole factors, and so no 125 or 150 %. 1 without a display.
float getDesktopScale();

} // namespace Sampler
