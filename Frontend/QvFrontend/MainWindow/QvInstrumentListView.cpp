#include "QvFrontend/MainWindow/QvInstrumentListView.h"

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{
namespace
{

constexpr int lineHeight = 26;
constexpr int margin = 12;

/// The title, the details, and one line for each technique.
int heightOf(const QvInstrumentListView::Row& row)
{
    return (2 + static_cast<int>(row.techniques.size())) * lineHeight + 2 * margin;
}

void paintLine(juce::Graphics& graphics, juce::Rectangle<int>& area, const juce::String& text, juce::Colour colour,
               float size)
{
    graphics.setColour(colour);
    graphics.setFont(size);
    graphics.drawText(text, area.removeFromTop(lineHeight), juce::Justification::centredLeft);
}

void paintRow(juce::Graphics& graphics, juce::Rectangle<int> area, const QvInstrumentListView::Row& row)
{
    graphics.setColour(QvLookAndFeel::getQvColour(QvColours::widget));
    graphics.fillRoundedRectangle(area.toFloat(), 6);
    area.reduce(margin, margin);
    paintLine(graphics, area, row.title, QvLookAndFeel::getQvColour(QvColours::light), 20);
    paintLine(graphics, area, row.details, QvLookAndFeel::getQvColour(QvColours::text), 14);
    for (const auto& technique : row.techniques)
        paintLine(graphics, area, technique.text,
                  QvLookAndFeel::getQvColour(technique.isActive ? QvColours::light : QvColours::text), 16);
}

} // namespace

void QvInstrumentListView::setRows(std::vector<Row> newRows)
{
    if (newRows == rows)
        return;
    rows = std::move(newRows);
    int height = 0;
    for (const auto& row : rows)
        height += heightOf(row) + margin;
    setSize(getWidth(), height);
    repaint();
}

void QvInstrumentListView::paint(juce::Graphics& graphics)
{
    auto area = getLocalBounds();
    for (const auto& row : rows)
        paintRow(graphics, area.removeFromTop(heightOf(row) + margin).withTrimmedBottom(margin), row);
}

} // namespace Sampler
