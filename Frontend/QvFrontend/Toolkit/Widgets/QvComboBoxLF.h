// The look of drop-down lists: a dark box with a small arrow, and a light menu in a thin black frame.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

class QvComboBoxLF : public QvLookAndFeel
{
public:
    QvComboBoxLF();

    void setSplitterLineColour(juce::Colour colour) { splitterLineColour = colour; }
    void setArrowColour(juce::Colour colour);

    /// Uses the background colour of this look, and ignores the one that was set for the box.
    void drawComboBox(juce::Graphics&, int width, int height, bool isButtonDown, int buttonX, int buttonY,
                      int buttonWidth, int buttonHeight, juce::ComboBox&) override;
    juce::Label* createComboBoxTextBox(juce::ComboBox&) override;

    void drawPopupMenuBackground(juce::Graphics&, int width, int height) override;
    void drawPopupMenuItem(juce::Graphics&, const juce::Rectangle<int>& area, bool isSeparator, bool isActive,
                           bool isHighlighted, bool isTicked, bool hasSubMenu, const juce::String& text,
                           const juce::String& shortcutText, const juce::Drawable* icon,
                           const juce::Colour* textColour) override;
    void getIdealPopupMenuItemSize(const juce::String& text, bool isSeparator, int standardHeight, int& idealWidth,
                                   int& idealHeight) override;

private:
    juce::Colour splitterLineColour{0xff211f1f};
    std::unique_ptr<juce::Drawable> arrowDrawable;
};

} // namespace Sampler
