/*
 * Paints filled buttons whose colours follow the toggle state, and sets up such buttons. At each
 * repaint, JUCE calls drawButtonBackground() and then drawButtonText(); both read the current
 * state of the button, and take shape and font from the settings of the look. The constructor with
 * a text delegates to the one with a callback, which applies these settings, and then adds text,
 * colours and the on state.
 */
#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"

namespace Sampler
{

namespace
{

juce::Colour dimmed(juce::Colour colour)
{
    // The calculation uses int, so it can't overflow: 255 becomes 1275 / 7 = 182. The alpha value
    // is kept, so a translucent colour stays equally translucent.
    const auto dim = [](int level) { return static_cast<juce::uint8>(level * 5 / 7); };
    return {dim(colour.getRed()), dim(colour.getGreen()), dim(colour.getBlue()), colour.getAlpha()};
}

} // namespace

QvRoundedCornerButtonLF::QvRoundedCornerButtonLF(bool italic, float fontPointHeight, float cornerSize)
    : isItalic(italic), fontPoints(fontPointHeight), corner(cornerSize)
{
}

void QvRoundedCornerButtonLF::drawButtonBackground(juce::Graphics& graphics, juce::Button& button, const juce::Colour&,
                                                   bool, bool)
{
    const bool isOn = button.getToggleState();
    if (hidesFrameWhileOff && !isOn)
        return;

    const auto colour = button.findColour(isOn ? juce::TextButton::buttonOnColourId : juce::TextButton::buttonColourId);
    graphics.setColour(button.isEnabled() ? colour : dimmed(colour));

    // A side that touches a neighbouring button gets square corners. Only a button without
    // neighbours is inset by half a pixel; the others fill their bounds, so that no gap appears
    // between them.
    const bool roundLeft = !button.isConnectedOnLeft(), roundRight = !button.isConnectedOnRight();
    const auto bounds = button.getLocalBounds().toFloat();
    const auto area = roundLeft && roundRight ? bounds.reduced(0.5f) : bounds;
    // With a corner size of 0, a button 24 pixels high gets a radius of 12, which makes its ends
    // round.
    const float size = corner != 0 ? corner : bounds.getHeight() / 2;
    juce::Path shape;
    // The flags stand for top left, top right, bottom left and bottom right, so both corners of a
    // side look the same.
    shape.addRoundedRectangle(area.getX(), area.getY(), area.getWidth(), area.getHeight(), size, size, roundLeft,
                              roundRight, roundLeft, roundRight);
    graphics.fillPath(shape);
}

void QvRoundedCornerButtonLF::drawButtonText(juce::Graphics& graphics, juce::TextButton& button, bool, bool)
{
    auto font = fontPoints > 0 ? getFontOfPoints(fontPoints) : getTextButtonFont(button, button.getHeight());
    if (isItalic)
        font.setItalic(true);

    graphics.setColour(getButtonTextColour(button));
    graphics.setFont(font);
    // Moves the text down by a quarter of the descent, in whole pixels: a descent of 5 gives 1,
    // and one below 4 gives 0.
    graphics.drawText(button.getButtonText(), button.getLocalBounds().withY(static_cast<int>(font.getDescent() / 4)),
                      textJustification, false);
}

QvRoundedCornerButton::QvRoundedCornerButton(const juce::String& name, const juce::String& text, bool italic,
                                             float fontPointHeight, float cornerSize, bool darkStyle)
    : QvRoundedCornerButton(name, ClickCallback(), italic, fontPointHeight, cornerSize)
{
    setButtonText(text);
    setColour(buttonColourId, getQvColour(darkStyle ? QvColours::panel : QvColours::outline));
    setColour(buttonOnColourId, getQvColour(darkStyle ? QvColours::darkPanel : QvColours::light));
    setColour(textColourOffId, getQvColour(QvColours::light));
    // Without the dark style, the button is light while it is on, so light text would be invisible
    // on it.
    setColour(textColourOnId, getQvColour(darkStyle ? QvColours::light : QvColours::black));
    setToggleState(true, juce::dontSendNotification);
}

QvRoundedCornerButton::QvRoundedCornerButton(const juce::String& name, ClickCallback callback, bool italic,
                                             float fontPointHeight, float cornerSize)
    : TogglingButton(name, std::move(callback))
{
    setItalic(italic);
    setFontPointHeight(fontPointHeight);
    setCornerSize(cornerSize);
}

} // namespace Sampler
