// Where the ranges and arrows of the range bar lie.

#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Sampler
{

/// What is absent is empty.
struct RangeBarLayout
{
    /// The box of a pair of arrows, each half as wide.
    struct Arrows
    {
        juce::Rectangle<int> both;

        juce::Rectangle<int> getLeft() const { return both.withWidth(both.getWidth() / 2); }
        juce::Rectangle<int> getRight() const { return both.withLeft(both.getCentreX()); }
    };

    RangeBarLayout() = default;
    /// The spans are in the bar's pixels.
    RangeBarLayout(juce::Range<float> playable, juce::Range<float> unstretched, juce::Range<float> keySwitches,
                   int transposition, int barHeight);

    juce::Rectangle<float> playableArea, unstretchedArea, ksArea;
    Arrows playableArrows, ksArrows;
};

} // namespace Sampler
