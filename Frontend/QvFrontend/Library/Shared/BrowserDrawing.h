// What the tiles, rows and cards of the library page and the search page draw alike.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler::BrowserDrawing
{

/// Of the titles in the instrument list.
inline const juce::Colour rowTextColour{0xffaeaeae};

/// A triangle 5 pixels wide, near the right end of a row.
void drawOpennessArrow(juce::Graphics& g, juce::Point<float> centre, bool isOpen);

/// Into an area of the proportions 108 x 183. A null image draws nothing.
void drawThumbnail(juce::Graphics& g, const juce::Image& image, juce::Point<int> topLeft, int height);

/// The shop's catalogue has "null" for a text that it lacks.
juce::String withoutNull(const juce::String& text);

} // namespace Sampler::BrowserDrawing
