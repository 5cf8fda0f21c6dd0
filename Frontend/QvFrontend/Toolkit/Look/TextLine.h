// A shortcut for components that paint text: sets the font and the colour, and draws one line.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

/// Draws the text at the left of the area. Text that is too long ends with an ellipsis. Afterwards, the colour and the
/// font stay set in `g`.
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
