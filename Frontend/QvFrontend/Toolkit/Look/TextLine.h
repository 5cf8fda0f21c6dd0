// One line of text that a view paints itself.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

/// At the left of the area, and shortened with an ellipsis. The colour and the font stay set.
inline void drawTextLine(juce::Graphics& g, const juce::String& text, QvFont size, juce::Colour colour,
                         juce::Rectangle<int> area)
{
    g.setColour(colour);
    g.setFont(QvLookAndFeel::getQvFont(size));
    g.drawText(text, area, juce::Justification::centredLeft, true);
}

inline void drawTextLine(juce::Graphics& g, const juce::String& text, QvFont size, QvColours colour,
                         juce::Rectangle<int> area)
{
    drawTextLine(g, text, size, QvLookAndFeel::getQvColour(colour), area);
}

} // namespace Sampler
