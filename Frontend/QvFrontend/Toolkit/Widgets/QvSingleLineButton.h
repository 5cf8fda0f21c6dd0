// A button that is only its text, at the left, and brightens under the mouse or while it is on.

#pragma once

#include "QvFrontend/Toolkit/Look/SelfStyled.h"

namespace Sampler
{

/// A click doesn't toggle it.
class QvSingleLineButton : public SelfStyled<juce::TextButton>
{
public:
    /// With `underline` the bright text has a thin bar below it.
    QvSingleLineButton(const juce::String& name, bool underline);

    void setQvFont(QvFont size);

    /// A width that the text fits in. It depends on the button's height, and not on setQvFont.
    int getTextWidth();

    void drawButtonBackground(juce::Graphics&, juce::Button&, const juce::Colour&, bool, bool) override {}
    void drawButtonText(juce::Graphics&, juce::TextButton&, bool isHighlighted, bool isDown) override;

private:
    juce::Font font = getQvFont(QvFont::normal).withHeight(14);
    bool hasUnderline;
};

} // namespace Sampler
