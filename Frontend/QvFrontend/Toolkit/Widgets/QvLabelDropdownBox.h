// A drop-down list that looks like a label. It shows only the selected text, in a smaller font if the text is long.

#pragma once

#include "QvFrontend/Toolkit/Look/SelfStyled.h"

namespace Sampler
{

/// When the user chooses an item, the listeners are called asynchronously.
class QvLabelDropdownBox : public SelfStyled<juce::ComboBox>
{
public:
    QvLabelDropdownBox();
    ~QvLabelDropdownBox() override;

    /// Called before the list opens. This function may change the items or delete the box.
    std::function<void()> onMouseDown;

    void setTextColour(juce::Colour colour) { setColour(juce::ComboBox::textColourId, colour); }

    /// Returns the largest font in which the text takes up at most 90 % of the width. The font is never smaller than 6
    /// pixels, even if the text doesn't fit.
    static juce::Font getFittingFont(const juce::String& text, int width, int height);

    void mouseDown(const juce::MouseEvent&) override;
    void drawComboBox(juce::Graphics&, int width, int height, bool isButtonDown, int buttonX, int buttonY,
                      int buttonWidth, int buttonHeight, juce::ComboBox&) override;
    void positionComboBoxText(juce::ComboBox&, juce::Label&) override;
    juce::PopupMenu::Options getOptionsForComboBoxPopupMenu(juce::ComboBox&, juce::Label&) override;
};

} // namespace Sampler
