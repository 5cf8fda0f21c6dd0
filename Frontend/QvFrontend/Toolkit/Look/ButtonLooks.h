// LookAndFeel classes for JUCE's buttons. A look must outlive the widgets that use it.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

/// Draws a toggle button as a circle, with a dot while the button is on.
class QvRoundCheckBoxLF : public QvLookAndFeel
{
public:
    void drawToggleButton(juce::Graphics&, juce::ToggleButton&, bool isHighlighted, bool isDown) override;
};

/// Draws only the text of a button, aligned to the left. Set the colours and the font with the public members.
class QvSpecialingleLineButtonLf : public QvLookAndFeel
{
public:
    /// The colour while the button is on, or while the mouse is over it.
    juce::Colour textColourOn;
    juce::Colour textColourOff;
    juce::Font buttonFont = getQvFont(QvFont::normal);

    void drawButtonBackground(juce::Graphics&, juce::Button&, const juce::Colour&, bool, bool) override {}
    void drawButtonText(juce::Graphics&, juce::TextButton&, bool isHighlighted, bool isDown) override;
};

/// Draws only the text of a button, aligned to the left. The text is light while the button is on or the mouse is over
/// it. Otherwise it is grey.
class QvSingleLineButtonLf : public QvSpecialingleLineButtonLf
{
public:
    QvSingleLineButtonLf();
};

/// Draws the text of buttons in black, because progress windows have a light background.
class QvProgressWindowLookAndFeel : public QvLookAndFeel
{
public:
    void drawButtonText(juce::Graphics&, juce::TextButton&, bool isHighlighted, bool isDown) override;
};

} // namespace Sampler
