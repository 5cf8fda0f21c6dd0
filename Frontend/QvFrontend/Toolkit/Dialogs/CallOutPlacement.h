// Calculates the position of a window that opens next to a button or another component.

#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Sampler
{

/// Returns the bounds of a window of this size that opens next to `target` and stays within `available`.
///
/// If several sides of the target have enough room, the window opens on the side whose middle is nearest to the
/// window's centre. If the distances are equal, the order is: below, right, left, above. If no side has enough room,
/// the window covers a part of the target.
juce::Rectangle<int> placeBeside(int width, int height, juce::Rectangle<int> target, juce::Rectangle<int> available);

} // namespace Sampler
