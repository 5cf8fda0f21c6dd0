#include "QvFrontend/Toolkit/Widgets/QvComboBoxLF.h"

#include "QvFrontend/Toolkit/Images/Assets.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

namespace
{

void drawSeparator(juce::Graphics& graphics, juce::Rectangle<int> area, juce::Colour textColour)
{
    area.reduce(5, 0);
    area.removeFromTop(juce::roundToInt((area.getHeight() - 1) / 2.0));
    graphics.setColour(textColour.withAlpha(juce::uint8{0x4c}));
    graphics.fillRect(area.removeFromTop(1));
}

/// Draws the icon or the tick at the left end of `row`, and removes its space from `row`. The space is removed even if
/// there is neither an icon nor a tick, so that the texts of ticked and other items are aligned.
void drawIconOrTick(juce::Graphics& graphics, juce::Rectangle<int>& row, const juce::Drawable* icon, bool isTicked)
{
    const double side = row.getHeight() / 1.3;
    const auto area = row.removeFromLeft(juce::roundToInt(side)).toFloat();
    if (icon != nullptr)
    {
        icon->drawWithin(graphics, area, juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize,
                         1);
        row.removeFromLeft(juce::roundToInt(side / 2));
    }
    else if (isTicked)
        graphics.fillEllipse(area.withSizeKeepingCentre(4, 4));
}

/// Draws the arrow at the right end of `row`, and removes its space from `row`.
void drawSubMenuArrow(juce::Graphics& graphics, juce::Rectangle<int>& row, float size)
{
    const auto start = juce::Point(row.removeFromRight(static_cast<int>(size)).getX(), row.getCentreY()).toFloat();
    juce::Path arrow;
    arrow.startNewSubPath(start.translated(0, -size / 2));
    arrow.lineTo(start.translated(0.6f * size, 0));
    arrow.lineTo(start.translated(0, size / 2));
    graphics.strokePath(arrow, juce::PathStrokeType(2));
}

} // namespace

QvComboBoxLF::QvComboBoxLF()
{
    setColour(juce::ComboBox::backgroundColourId, getQvColour(QvColours::widget));
    setArrowColour(getQvColour(QvColours::light));
}

void QvComboBoxLF::setArrowColour(juce::Colour colour)
{
    arrowDrawable = Assets::createDrawable(Asset::triangle_arrow_down, colour);
}

void QvComboBoxLF::drawComboBox(juce::Graphics& graphics, int, int, bool, int, int, int, int, juce::ComboBox& box)
{
    graphics.setColour(findColour(juce::ComboBox::backgroundColourId));
    graphics.fillRect(box.getLocalBounds());

    const auto arrowArea = box.getLocalBounds().removeFromRight(box.getHeight() + 1).toFloat();
    graphics.setColour(splitterLineColour);
    graphics.drawLine({arrowArea.getTopLeft(), arrowArea.getBottomLeft()}, 2);

    const auto arrow =
        arrowArea.withSizeKeepingCentre(std::min(14.0f, arrowArea.getWidth()), std::min(14.0f, arrowArea.getHeight()))
            .reduced(4);
    if (!arrow.isEmpty())
        arrowDrawable->drawWithin(graphics, arrow, juce::RectanglePlacement::stretchToFit, 1);
}

juce::Label* QvComboBoxLF::createComboBoxTextBox(juce::ComboBox&)
{
    // Don't set the text of the new label, because juce::ComboBox does this itself. Don't call getText() of the box
    // either: it crashes if the box has no label yet.
    auto label = std::make_unique<QvLabel>("style");
    label->setColour(juce::Label::textColourId, getQvColour(QvColours::light));
    label->setQvFont(QvFont::normal);
    label->setTextLeftMargin(4);
    label->setTextTopMargin(2);
    return label.release();
}

void QvComboBoxLF::drawPopupMenuBackground(juce::Graphics& graphics, int width, int height)
{
    QvLookAndFeel::drawPopupMenuBackground(graphics, width, height);
    graphics.setColour(getQvColour(QvColours::black));
    graphics.drawRect(0, 0, width, height);
}

void QvComboBoxLF::drawPopupMenuItem(juce::Graphics& graphics, const juce::Rectangle<int>& area, bool isSeparator,
                                     bool isActive, bool isHighlighted, bool isTicked, bool hasSubMenu,
                                     const juce::String& text, const juce::String& shortcutText,
                                     const juce::Drawable* icon, const juce::Colour* textColour)
{
    const auto usualColour = findColour(juce::PopupMenu::textColourId);
    if (isSeparator)
        return drawSeparator(graphics, area, usualColour);

    auto row = area.reduced(1);
    if (isHighlighted && isActive)
    {
        graphics.setColour(findColour(juce::PopupMenu::highlightedBackgroundColourId));
        graphics.fillRect(row);
        graphics.setColour(findColour(juce::PopupMenu::highlightedTextColourId));
    }
    else
        graphics.setColour(
            (textColour != nullptr ? *textColour : usualColour).withMultipliedAlpha(isActive ? 1.0f : 0.5f));

    const auto font = getQvFont(QvFont::normal);
    row.reduce(std::min(5, area.getWidth() / 20), 0);
    drawIconOrTick(graphics, row, icon, isTicked);
    if (hasSubMenu)
        drawSubMenuArrow(graphics, row, 0.6f * font.getAscent());
    row.removeFromRight(3);

    graphics.setFont(font);
    graphics.drawFittedText(text, row, juce::Justification::centredLeft, 1);
    graphics.setFont(font.withHeight(0.75f * font.getHeight()).withHorizontalScale(0.95f));
    graphics.drawText(shortcutText, row, juce::Justification::centredRight, true);
}

void QvComboBoxLF::getIdealPopupMenuItemSize(const juce::String& text, bool isSeparator, int standardHeight,
                                             int& idealWidth, int& idealHeight)
{
    if (isSeparator)
    {
        idealWidth = 50;
        idealHeight = standardHeight > 0 ? standardHeight / 10 : 10;
        return;
    }
    const auto font = getQvFont(QvFont::normal);
    idealHeight = juce::roundToInt(font.getHeight() * 1.5f);
    idealWidth = static_cast<int>(std::ceil(font.getStringWidthFloat(text))) + idealHeight;
}

} // namespace Sampler
