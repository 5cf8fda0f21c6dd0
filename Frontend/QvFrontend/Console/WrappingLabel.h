// A label for texts of several lines, such as those of exceptions.

#pragma once

#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

/// What doesn't fit into its height is cut off with an ellipsis.
class WrappingLabel : public QvLabel
{
public:
    WrappingLabel(const juce::String& name, int leftMargin) : QvLabel(name), margin(leftMargin) {}

    void drawLabel(juce::Graphics& graphics, juce::Label&) override
    {
        const auto textFont = getFont();
        const int lineCount = std::max(1, juce::roundToInt(static_cast<float>(getHeight()) / textFont.getHeight()));
        graphics.setColour(findColour(textColourId));
        graphics.setFont(textFont);
        graphics.drawFittedText(getText().substring(0, longestText), getLocalBounds().withTrimmedLeft(margin),
                                getJustificationType(), lineCount, 1);
    }

private:
    /// More never fits, and would only be slow to lay out.
    static constexpr int longestText = 2000;

    const int margin;
};

} // namespace Sampler
