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
        const auto area = getLocalBounds().withTrimmedLeft(margin).toFloat();
        auto glyphs = layOutText(area);
        glyphs.justifyGlyphs(0, glyphs.getNumGlyphs(), area.getX(), 0, area.getWidth(), area.getHeight(),
                             getJustificationType());
        graphics.setColour(findColour(textColourId));
        glyphs.draw(graphics);
    }

private:
    /// JUCE's own fitting keeps every line of a text that has line breaks, also those above and below the area.
    juce::GlyphArrangement layOutText(juce::Rectangle<float> area) const
    {
        auto lines = juce::StringArray::fromLines(getText().substring(0, longestText));
        lines.removeEmptyStrings();

        const auto textFont = getFont();
        const juce::String ellipsis = " ...";
        juce::GlyphArrangement glyphs;
        glyphs.addJustifiedText(textFont, lines.joinIntoString("\n"), 0, textFont.getAscent(),
                                area.getWidth() - textFont.getStringWidthFloat(ellipsis), juce::Justification::left);

        const auto isInside = [&](const juce::PositionedGlyph& glyph)
        { return glyph.getBaselineY() < area.getHeight(); };
        const auto count = static_cast<int>(std::ranges::count_if(glyphs, isInside));
        if (count > 0 && count < glyphs.getNumGlyphs())
        {
            const auto last = glyphs.getGlyph(count - 1);
            glyphs.removeRangeOfGlyphs(count - 1, -1);
            glyphs.addLineOfText(textFont, ellipsis, last.getLeft(), last.getBaselineY());
        }
        return glyphs;
    }

    /// More never fits, and would only be slow to lay out.
    static constexpr int longestText = 2000;

    const int margin;
};

} // namespace Sampler
