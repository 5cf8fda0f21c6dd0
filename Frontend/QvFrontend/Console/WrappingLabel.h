// A label for texts with several lines, such as error messages.

#pragma once

#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

/// If the text doesn't fit into the label, it is cut off and ends with an ellipsis.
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
    /// Lays out the text without JUCE's function for labels. That function would draw every line of a text with line
    /// breaks, even lines above and below the label.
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

    /// Only this many characters are laid out. The rest of a longer text never fits into the label, and laying it out
    /// would take too long.
    static constexpr int longestText = 2000;

    const int margin;
};

} // namespace Sampler
