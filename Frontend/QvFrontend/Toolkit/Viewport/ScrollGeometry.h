// The arithmetic of a viewport.

#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Sampler::ScrollGeometry
{

/// The top and bottom of the vertical bar. Margins that would leave it 10 pixels or less give way.
juce::Range<int> getVerticalBarSpan(int height, int marginTop, int marginBottom);

/// How far a turn of the wheel scrolls: at least one pixel, unless the wheel stood still.
int getWheelPixels(float wheelDelta, int singleStep);

/// How far the content moves along one axis while a drag is near an edge of the view. `content` is where it lies.
int getAutoScrollStep(int pointer, int viewLength, juce::Range<int> content, int border, int maximumSpeed);

} // namespace Sampler::ScrollGeometry
