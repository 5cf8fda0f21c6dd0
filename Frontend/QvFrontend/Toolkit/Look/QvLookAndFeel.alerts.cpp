// The functions of QvLookAndFeel that create and draw alerts.

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{
namespace
{

constexpr int alertWidth = 381, alertHeight = 305, margin = 16;

/// createAlertWindow() stores the message in this property of the alert, because drawAlertBox() needs it.
constexpr const char* messageProperty = "message";

std::vector<juce::TextButton*> getButtons(const juce::AlertWindow& alert)
{
    std::vector<juce::TextButton*> buttons;
    for (auto* child : alert.getChildren())
        if (auto* button = dynamic_cast<juce::TextButton*>(child))
            buttons.push_back(button);
    return buttons;
}

juce::Rectangle<int> getButtonArea(const juce::AlertWindow& alert)
{
    juce::Rectangle<int> area;
    for (const auto* button : getButtons(alert))
        area = area.getUnion(button->getBounds());
    return area;
}

/// Lays out the title and the message of an alert, so that they fit into `room`. If necessary, the font of the message
/// shrinks to as little as half its size.
juce::TextLayout fitText(juce::LookAndFeel& look, const juce::AlertWindow& alert, const juce::String& message,
                         juce::Rectangle<float> room)
{
    const auto font = look.getAlertWindowMessageFont();
    juce::TextLayout layout;
    for (int percent = 100; percent >= 50; percent -= 5)
    {
        juce::AttributedString text;
        text.append(alert.getName(), look.getAlertWindowTitleFont());
        text.append("\n\n" + message, font.withHeight(font.getHeight() * static_cast<float>(percent) / 100));
        text.setColour(alert.findColour(juce::AlertWindow::textColourId));
        text.setJustification(alert.getAlertType() == juce::MessageBoxIconType::NoIcon ? juce::Justification::centredTop
                                                                                       : juce::Justification::topLeft);
        layout.createLayout(text, room.getWidth());
        if (layout.getHeight() <= room.getHeight())
            break;
    }
    return layout;
}

/// Draws a triangle for a warning, and a disc for other alerts. The sign (!, i or ?) is cut out of the shape.
void drawAlertIcon(juce::Graphics& graphics, juce::MessageBoxIconType type, juce::Rectangle<float> area)
{
    const bool isWarning = type == juce::MessageBoxIconType::WarningIcon;
    juce::Path shape;
    if (isWarning)
    {
        shape.addTriangle({area.getCentreX(), area.getY()}, area.getBottomRight(), area.getBottomLeft());
        shape = shape.createPathWithRoundedCorners(5);
    }
    else
        shape.addEllipse(area);

    const auto* sign = isWarning ? "!" : type == juce::MessageBoxIconType::InfoIcon ? "i" : "?";
    juce::GlyphArrangement glyphs;
    glyphs.addFittedText(juce::Font(area.getHeight()), sign, area.getX(), area.getY() + (isWarning ? 8.0f : 2.0f),
                         area.getWidth(), area.getHeight(), juce::Justification::centred, 1);
    glyphs.createPath(shape);
    shape.setUsingNonZeroWinding(false);

    graphics.setColour(juce::Colour(isWarning ? 0x66ff2a00 : 0x6600b0b9));
    graphics.fillPath(shape);
}

} // namespace

juce::AlertWindow* QvLookAndFeel::createAlertWindow(const juce::String& title, const juce::String& message,
                                                    const juce::String& button1, const juce::String& button2,
                                                    const juce::String& button3, juce::MessageBoxIconType iconType,
                                                    int numButtons, juce::Component* associatedComponent)
{
    auto* alert = LookAndFeel_V2::createAlertWindow(title, message, button1, button2, button3, iconType, numButtons,
                                                    associatedComponent);
    // JUCE has placed the buttons for an alert of another size. Move them to the bottom centre of our alert.
    const auto buttonArea = getButtonArea(*alert);
    const juce::Point shift(alertWidth / 2 - buttonArea.getCentreX(), alertHeight - margin - buttonArea.getBottom());
    alert->getProperties().set(messageProperty, message);
    alert->setBounds(alert->getBounds().withSizeKeepingCentre(alertWidth, alertHeight));

    for (auto* button : getButtons(*alert))
    {
        button->setBounds(button->getBounds() + shift);
        // Remove the keyboard shortcuts that JUCE has assigned to the buttons, because the user may be playing notes
        // with the letter keys. The Return key presses the focused button. When the alert opens, the last button has
        // the focus.
        button->clearShortcuts();
        button->setExplicitFocusOrder(button->getCommandID() == 0 ? 1 : 2);
    }
    return alert;
}

void QvLookAndFeel::drawAlertBox(juce::Graphics& graphics, juce::AlertWindow& alert, const juce::Rectangle<int>&,
                                 juce::TextLayout& textLayout)
{
    graphics.fillAll(alert.findColour(juce::AlertWindow::outlineColourId));
    const auto inside = alert.getLocalBounds().reduced(1);
    graphics.reduceClipRegion(inside);
    graphics.fillAll(alert.findColour(juce::AlertWindow::backgroundColourId));

    auto text = inside.withY(30).withTrimmedBottom(getAlertWindowButtonHeight() + 20);
    if (alert.getAlertType() != juce::MessageBoxIconType::NoIcon)
    {
        drawAlertIcon(graphics, alert.getAlertType(), {20, 26, 44, 44});
        text.translate(80, 0);
    }

    graphics.setColour(alert.findColour(juce::AlertWindow::textColourId));
    if (const auto* message = alert.getProperties().getVarPointer(messageProperty))
    {
        const auto room =
            text.getIntersection(inside.reduced(margin)).withBottom(getButtonArea(alert).getY()).toFloat();
        fitText(*this, alert, message->toString(), room).draw(graphics, room);
    }
    else
        textLayout.draw(graphics, text.toFloat());
}

int QvLookAndFeel::getAlertWindowButtonHeight()
{
    return 19;
}

} // namespace Sampler
