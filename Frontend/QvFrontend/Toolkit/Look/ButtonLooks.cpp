/*
 * Draws toggle buttons and text-only buttons with the fonts and colours of QvLookAndFeel. The
 * single-line look merely fills in the colours that its base class uses for drawing, while the
 * progress window look passes a fixed colour to the shared text function.
 */
#include "QvFrontend/Toolkit/Look/ButtonLooks.h"

namespace Sampler
{

void QvRoundCheckBoxLF::drawToggleButton(juce::Graphics& graphics, juce::ToggleButton& button, bool, bool)
{
    const bool isOn = button.getToggleState();
    // This asks the look and not the button, so a tick colour that is set on a single button has
    // no effect. The text colour below can be set per button.
    graphics.setColour(findColour(isOn ? juce::ToggleButton::tickColourId : juce::ToggleButton::tickDisabledColourId));
    // The circle and the dot share the centre (7.5, 7.5), whatever the size of the button.
    graphics.drawEllipse(1, 1, 13, 13, 1);
    if (isOn)
        graphics.fillEllipse(4, 4, 7, 7);

    graphics.setFont(getQvFont(QvFont::normal));
    const bool hasOwnColour = button.isColourSpecified(juce::ToggleButton::textColourId);
    graphics.setColour(hasOwnColour ? button.findColour(juce::ToggleButton::textColourId)
                                    : getQvColour(QvColours::text));
    // The text begins 6 pixels after a square as high as the button: at x = 22 for a height of 16.
    graphics.drawFittedText(button.getButtonText(), button.getLocalBounds().withLeft(button.getHeight() + 6).withY(1),
                            juce::Justification::centredLeft, 1);
}

void QvSpecialingleLineButtonLf::drawButtonText(juce::Graphics& graphics, juce::TextButton& button, bool isHighlighted,
                                                bool)
{
    graphics.setColour(isHighlighted || button.getToggleState() ? textColourOn : textColourOff);
    graphics.setFont(buttonFont);
    graphics.drawText(button.getButtonText(), button.getLocalBounds(), juce::Justification::centredLeft, false);
}

QvSingleLineButtonLf::QvSingleLineButtonLf()
{
    textColourOn = getQvColour(QvColours::light);
    textColourOff = getQvColour(QvColours::text);
}

void QvProgressWindowLookAndFeel::drawButtonText(juce::Graphics& graphics, juce::TextButton& button, bool, bool)
{
    // The fixed colour bypasses getButtonTextColour() and the fading of disabled buttons.
    drawCentredButtonText(graphics, button, getQvColour(QvColours::black));
}

} // namespace Sampler
