// The position of the on-screen keyboard, which is the same on the library page and the performance page.

#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Sampler
{

/// Places the keyboard at the bottom of the page. Its width is fixed, unless the page is narrower.
inline juce::Rectangle<int> getKeyboardBounds(int pageWidth, int pageHeight)
{
    constexpr int fullWidth = 1190;
    const int x = pageWidth > fullWidth ? std::min(276, pageWidth - 1181) : 9;
    return {x, pageHeight - 123, std::min(pageWidth, fullWidth), 117};
}

} // namespace Sampler
