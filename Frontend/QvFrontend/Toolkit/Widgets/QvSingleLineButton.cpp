/*
 * Measures and draws with two different fonts: getTextWidth() uses the standard button font, while
 * drawButtonText() uses the member that setQvFont() replaces.
 */
#include "QvFrontend/Toolkit/Widgets/QvSingleLineButton.h"

namespace Sampler
{

QvSingleLineButton::QvSingleLineButton(const juce::String& name, bool underline) : hasUnderline(underline)
{
    setName(name);
    getOwnLook().setColour(textColourOnId, getQvColour(QvColours::light));
    getOwnLook().setColour(textColourOffId, getQvColour(QvColours::text));
}

void QvSingleLineButton::setQvFont(QvFont size)
{
    font = getQvFont(size);
    repaint();
}

int QvSingleLineButton::getTextWidth()
{
    const float width = getTextButtonFont(*this, getHeight()).getStringWidthFloat(getButtonText());
    // The height serves as the margin: a text 50.2 pixels wide in a button 20 pixels high gives 51
    // + 20 = 71.
    return static_cast<int>(std::ceil(width)) + getHeight();
}

void QvSingleLineButton::drawButtonText(juce::Graphics& graphics, juce::TextButton& button, bool isHighlighted, bool)
{
    const bool isOn = button.getToggleState();
    graphics.setColour(isHighlighted && !isOn ? getQvColour(QvColours::light) : getButtonTextColour(button));
    // The line has the colour of the text, which was set just before. At a height of 20 it fills
    // row 16.
    if (hasUnderline && (isHighlighted || isOn))
        graphics.fillRect(0, button.getHeight() - 4, button.getWidth(), 1);

    graphics.setFont(font);
    graphics.drawText(button.getButtonText(), button.getLocalBounds(), juce::Justification::centredLeft, false);
}

} // namespace Sampler
