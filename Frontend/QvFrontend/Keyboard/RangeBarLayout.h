// Calculates where the range bar above the keys shows its ranges and arrows.

#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Sampler
{

/// If the instrument has no playable keys or no key switches, the areas for them are empty.
struct RangeBarLayout
{
    /// The area of a pair of arrows. Each arrow covers one half of it.
    struct Arrows
    {
        juce::Rectangle<int> both;

        juce::Rectangle<int> getLeft() const { return both.withWidth(both.getWidth() / 2); }
        juce::Rectangle<int> getRight() const { return both.withLeft(both.getCentreX()); }
    };

    RangeBarLayout() = default;
    /// The ranges are given in pixels from the left edge of the bar.
    RangeBarLayout(juce::Range<float> playable, juce::Range<float> unstretched, juce::Range<float> keySwitches,
                   int transposition, int barHeight);

    juce::Rectangle<float> playableArea, unstretchedArea, ksArea;
    Arrows playableArrows, ksArrows;
};

} // namespace Sampler
