// How finely a picture must be drawn that is shown later, such as a dragged one.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Pixels for each unit of length, on the finest display.
inline float getScreenScale()
{
    double scale = 1;
    for (const auto& display : juce::Desktop::getInstance().getDisplays().displays)
        scale = std::max(scale, display.scale);
    return static_cast<float>(scale);
}

} // namespace Sampler
