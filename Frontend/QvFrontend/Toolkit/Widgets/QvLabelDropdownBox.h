// A drop-down list that looks like a label: only the selected text, shrunk to fit.

#pragma once

#include "QvFrontend/Toolkit/Look/SelfStyled.h"

namespace Sampler
{

/// A choice is notified asynchronously.
class QvLabelDropdownBox : public SelfStyled<juce::ComboBox>
{
public:
    QvLabelDropdownBox();
    ~QvLabelDropdownBox() override;

    /// Called before the list opens. It may change the items, or delete the box.
    std::function<void()> onMouseDown;

    void setTextColour(juce::Colour colour) { setColour(juce::ComboBox::textColourId, colour); }

    /// The largest font in which the text leaves a tenth of the width free, but not below a height of 6.
    static juce::Font getFittingFont(const juce::String& text, int width, int height);

    void mouseDown(const juce::MouseEvent&) override;
    void drawComboBox(juce::Graphics&, int width, int height, bool isButtonDown, int buttonX, int buttonY,
                      int buttonWidth, int buttonHeight, juce::ComboBox&) override;
    void positionComboBoxText(juce::ComboBox&, juce::Label&) override;
    juce::PopupMenu::Options getOptionsForComboBoxPopupMenu(juce::ComboBox&, juce::Label&) override;
};

} // namespace Sampler
