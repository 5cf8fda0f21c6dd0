// Finds the resolution for an image that is painted now and shown later, such as the image of a dragged row.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Returns the number of physical pixels per logical pixel, on the display with the highest resolution.
inline float getScreenScale()
{
    double scale = 1;
    for (const auto& display : juce::Desktop::getInstance().getDisplays().displays)
        scale = std::max(scale, display.scale);
    return static_cast<float>(scale);
}

} // namespace Sampler
