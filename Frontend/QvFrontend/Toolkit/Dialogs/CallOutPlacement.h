// Where a call-out window goes.

#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Sampler
{

/// The bounds of a window of this size that touches `target` from outside and stays within `available`. Of the four
/// sides it takes the one whose middle is nearest to the window's centre; below, right, left and above win a tie in
/// this order.
juce::Rectangle<int> placeBeside(int width, int height, juce::Rectangle<int> target, juce::Rectangle<int> available);

} // namespace Sampler
