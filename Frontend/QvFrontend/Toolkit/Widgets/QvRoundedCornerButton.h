// The editor's ordinary button: a filled rounded rectangle with one line of text.

#pragma once

#include "QvFrontend/Toolkit/Widgets/TogglingButton.h"

namespace Sampler
{

class QvRoundedCornerButtonLF : public QvLookAndFeel
{
public:
    QvRoundedCornerButtonLF() = default;
    QvRoundedCornerButtonLF(bool italic, float fontPointHeight, float cornerSize);

    void setItalic(bool italic) { isItalic = italic; }
    /// With 0 the button's height chooses the font.
    void setFontPointHeight(float points) { fontPoints = points; }
    /// 0 stands for half the button's height.
    void setCornerSize(float size) { corner = size; }
    void setTextJustification(const juce::Justification& justification) { textJustification = justification; }
    /// Only the text is drawn while the button's toggle state is off.
    void setHideFrameWhileDisabled(bool hide) { hidesFrameWhileOff = hide; }

    void drawButtonBackground(juce::Graphics&, juce::Button&, const juce::Colour&, bool isHighlighted,
                              bool isDown) override;
    void drawButtonText(juce::Graphics&, juce::TextButton&, bool isHighlighted, bool isDown) override;

private:
    juce::Justification textJustification = juce::Justification::centred;
    bool isItalic = false;
    float fontPoints = 0;
    float corner = 0;
    bool hidesFrameWhileOff = false;
};

class QvRoundedCornerButton : public TogglingButton<QvRoundedCornerButton, QvRoundedCornerButtonLF>
{
public:
    /// Starts switched on.
    QvRoundedCornerButton(const juce::String& name, const juce::String& text, bool italic, float fontPointHeight,
                          float cornerSize, bool darkStyle);

    /// Starts switched off, in the look's colours.
    QvRoundedCornerButton(const juce::String& name, ClickCallback callback, bool italic, float fontPointHeight,
                          float cornerSize);

    void setButtonColour(int colourId, juce::Colour colour) { setColour(colourId, colour); }
};

} // namespace Sampler
