/*
 * Marks the selected view by its outline alone, because the text is drawn in the same colour
 * whether the button is on or off.
 */
#include "QvFrontend/Toolkit/Widgets/QvViewSelectorButton.h"

namespace Sampler
{

void QvViewSelectorButtonLookAndFeel::drawButtonBackground(juce::Graphics& graphics, juce::Button& button,
                                                           const juce::Colour&, bool, bool)
{
    if (!button.getToggleState())
        return;
    graphics.setColour(getQvColour(QvColours::light));
    // The line is centred on its path, so the inset of half a pixel keeps all of it within the
    // bounds.
    graphics.drawRoundedRectangle(button.getLocalBounds().toFloat().reduced(0.5f), 7, 1);
}

void QvViewSelectorButtonLookAndFeel::drawButtonText(juce::Graphics& graphics, juce::TextButton& button, bool, bool)
{
    // Asks the look and not the button, so a colour set on the button itself doesn't count here.
    graphics.setColour(findColour(juce::TextButton::textColourOffId));
    graphics.setFont(getTextButtonFont(button, button.getHeight()));
    graphics.drawText(button.getButtonText(), button.getLocalBounds(), juce::Justification::centred, true);
}

QvViewSelectorButton::QvViewSelectorButton(const juce::String& name, const juce::String& text) : TogglingButton(name)
{
    setButtonText(text);
}

// Sets no text, so the button shows its name.
QvViewSelectorButton::QvViewSelectorButton(const juce::String& name, ClickCallback callback)
    : TogglingButton(name, std::move(callback))
{
}

} // namespace Sampler
