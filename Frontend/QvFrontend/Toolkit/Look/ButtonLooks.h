// Looks for JUCE's buttons. Like every look, each must outlive the widgets that use it.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

/// A toggle button as a circle, with a dot while it is on.
class QvRoundCheckBoxLF : public QvLookAndFeel
{
public:
    void drawToggleButton(juce::Graphics&, juce::ToggleButton&, bool isHighlighted, bool isDown) override;
};

/// Only the text, at the left, in colours that the user of the look chooses.
class QvSpecialingleLineButtonLf : public QvLookAndFeel
{
public:
    /// While the button is on or under the mouse.
    juce::Colour textColourOn;
    juce::Colour textColourOff;
    juce::Font buttonFont = getQvFont(QvFont::normal);

    void drawButtonBackground(juce::Graphics&, juce::Button&, const juce::Colour&, bool, bool) override {}
    void drawButtonText(juce::Graphics&, juce::TextButton&, bool isHighlighted, bool isDown) override;
};

/// Only the text, at the left: grey, and light while the button is on or under the mouse.
class QvSingleLineButtonLf : public QvSpecialingleLineButtonLf
{
public:
    QvSingleLineButtonLf();
};

/// Black button text, for the light background of a progress window.
class QvProgressWindowLookAndFeel : public QvLookAndFeel
{
public:
    void drawButtonText(juce::Graphics&, juce::TextButton&, bool isHighlighted, bool isDown) override;
};

} // namespace Sampler
