// Where a page puts its keyboard.

#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Sampler
{

/// At the foot of the page, and narrower only where that is.
inline juce::Rectangle<int> getKeyboardBounds(int pageWidth, int pageHeight)
{
    constexpr int fullWidth = 1190;
    const int x = pageWidth > fullWidth ? std::min(276, pageWidth - 1181) : 9;
    return {x, pageHeight - 123, std::min(pageWidth, fullWidth), 117};
}

} // namespace Sampler
