/*
 * Shows a combo box as bare centred text that shrinks to fit. The box is its own LookAndFeel, so
 * the drawing, layout and menu methods below are called back on this same object. A mouse press
 * runs onMouseDown first and only then reaches the base class, which opens the list.
 */
#include "QvFrontend/Toolkit/Widgets/QvLabelDropdownBox.h"

#include "Frontend/RunAndReport.h"
#include "QvFrontend/Toolkit/Widgets/ComboBoxMenu.h"

namespace Sampler
{

QvLabelDropdownBox::QvLabelDropdownBox()
{
    setTextColour(getQvColour(QvColours::light));
}

QvLabelDropdownBox::~QvLabelDropdownBox()
{
    // Close the list now, because it uses this object as its LookAndFeel.
    hidePopup();
}

juce::Font QvLabelDropdownBox::getFittingFont(const juce::String& text, int width, int height)
{
    constexpr float smallestHeight = 6;
    auto font = getQvFont(QvFont::large);
    for (int percent = 100;; percent -= 5)
    {
        // The product is cut off at 6, so the loop ends for any height, even 0. With a height of
        // 20 it tries 20, 19, 18 and so on; at a width of 100 the text may take up 90 pixels.
        font.setHeight(std::max(smallestHeight, static_cast<float>(height * percent) / 100));
        if (font.getHeight() <= smallestHeight || std::ceil(font.getStringWidthFloat(text)) <= 0.9 * width)
            return font;
    }
}

void QvLabelDropdownBox::mouseDown(const juce::MouseEvent& event)
{
    // The callback may delete this box. The copy in `action` keeps the running function alive, and
    // `self` tells whether the base class may still be called.
    const SafePointer<Component> self(this);
    if (const auto action = onMouseDown)
        runAndReport(action);
    if (self != nullptr)
        ComboBox::mouseDown(event);
}

void QvLabelDropdownBox::drawComboBox(juce::Graphics& graphics, int width, int height, bool, int, int, int, int,
                                      juce::ComboBox&)
{
    graphics.setFont(getFittingFont(getText(), width, height));
    graphics.setColour(findColour(juce::ComboBox::textColourId));
    // The text gets one line and a horizontal scale of 1, so it isn't squeezed.
    graphics.drawFittedText(getText(), 0, 0, width, height, juce::Justification::centred, 1, 1);
}

void QvLabelDropdownBox::positionComboBoxText(juce::ComboBox&, juce::Label& textLabel)
{
    // Make the label invisible, because drawComboBox() already draws the text.
    textLabel.setBounds({});
}

juce::PopupMenu::Options QvLabelDropdownBox::getOptionsForComboBoxPopupMenu(juce::ComboBox& box, juce::Label&)
{
    return getComboBoxMenuOptions(box);
}

} // namespace Sampler
