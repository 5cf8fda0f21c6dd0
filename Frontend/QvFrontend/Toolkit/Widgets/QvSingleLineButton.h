// A button that shows only its text, aligned to the left. The text is brighter while the mouse is over the button, or
// while the button is toggled on.

#pragma once

#include "QvFrontend/Toolkit/Look/SelfStyled.h"

namespace Sampler
{

/// A click doesn't change the toggle state.
class QvSingleLineButton : public SelfStyled<juce::TextButton>
{
public:
    /// If `underline` is true, the button has a thin line at the bottom while the mouse is over the button, or while
    /// the button is toggled on.
    QvSingleLineButton(const juce::String& name, bool underline);

    void setQvFont(QvFont size);

    /// Returns the width of the text in the standard font, plus a margin. If setQvFont() has chosen a larger font, the
    /// text may need more space.
    int getTextWidth();

    void drawButtonBackground(juce::Graphics&, juce::Button&, const juce::Colour&, bool, bool) override {}
    void drawButtonText(juce::Graphics&, juce::TextButton&, bool isHighlighted, bool isDown) override;

private:
    juce::Font font = getQvFont(QvFont::normal).withHeight(14);
    bool hasUnderline;
};

} // namespace Sampler
