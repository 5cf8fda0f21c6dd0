/*
 * Draws the card as a filled rectangle with a thin border, the note text near the top and the
 * title below it.
 */
#include "QvFrontend/Performance/Selector/QvSingleArticulationRectComponent.h"

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

void QvSingleArticulationRectComponent::setFill(juce::Colour fill)
{
    colour = fill;
    repaint();
}

void QvSingleArticulationRectComponent::paint(juce::Graphics& g)
{
    g.fillAll(colour);
    g.setColour(QvLookAndFeel::getQvColour(QvColours::light));
    g.drawRect(getLocalBounds());
    g.setFont(QvLookAndFeel::getQvFont(QvFont::large));
    g.drawText(note, 0, 10, getWidth(), 30, juce::Justification::centred);
    // The scale of 1.0 forbids squeezing the letters, so a long title wraps onto up to three
    // lines.
    g.drawFittedText(getName(), 10, 50, getWidth() - 20, 63, juce::Justification::centredBottom, 3, 1.0f);
}

} // namespace Sampler
