// Drawing functions for the library page and the search page.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler::LibraryDrawing
{

/// The colour of the titles in the instrument list.
inline const juce::Colour rowTextColour{0xffaeaeae};

/// Draws a small triangle, which shows whether a row is open.
void drawOpennessArrow(juce::Graphics& g, juce::Point<float> centre, bool isOpen);

/// Draws the picture of a collection, scaled to fit into an area with this height. The width of the area is 108/183 of
/// its height. Does nothing if the image is null.
void drawThumbnail(juce::Graphics& g, const juce::Image& image, juce::Point<int> topLeft, int height);

/// Returns an empty text if `text` is "null". The shop's catalogue contains this word if a text is missing.
juce::String withoutNull(const juce::String& text);

} // namespace Sampler::LibraryDrawing
