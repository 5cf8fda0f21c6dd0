// The usual button of our pages: a filled rectangle with rounded corners and one line of text.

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
    /// If `points` is 0, the font size depends on the height of the button.
    void setFontPointHeight(float points) { fontPoints = points; }
    /// Sets the radius of the corners. If `size` is 0, the radius is half the height of the button.
    void setCornerSize(float size) { corner = size; }
    void setTextJustification(const juce::Justification& justification) { textJustification = justification; }
    /// "Disabled" means toggled off here. If `hide` is true, only the text of the button is drawn in this state.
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
    /// Creates a button that is on.
    QvRoundedCornerButton(const juce::String& name, const juce::String& text, bool italic, float fontPointHeight,
                          float cornerSize, bool darkStyle);

    /// Creates a button that is off, and has the default colours of QvLookAndFeel.
    QvRoundedCornerButton(const juce::String& name, ClickCallback callback, bool italic, float fontPointHeight,
                          float cornerSize);

    void setButtonColour(int colourId, juce::Colour colour) { setColour(colourId, colour); }
};

} // namespace Sampler
