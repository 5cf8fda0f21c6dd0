// Calculates the position of the scroll bar in a QvViewport, and how far the viewport scrolls.

#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Sampler::ScrollGeometry
{

/// Returns the top and the bottom of the vertical scroll bar. If the margins would leave only 10 pixels or less for the
/// scroll bar, they are reduced.
juce::Range<int> getVerticalBarSpan(int height, int marginTop, int marginBottom);

/// Returns how many pixels the view scrolls when the user turns the mouse wheel. The smallest movement still scrolls
/// one pixel.
int getWheelPixels(float wheelDelta, int singleStep);

/// Returns how many pixels QvViewport::autoScroll() moves the content along one axis. All arguments belong to this
/// axis. `content` is the range that the content covers, relative to the view.
int getAutoScrollStep(int pointer, int viewLength, juce::Range<int> content, int border, int maximumSpeed);

} // namespace Sampler::ScrollGeometry
