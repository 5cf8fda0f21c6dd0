#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/InstrumentRowLayout.h"

namespace Sampler
{
namespace
{

using Chips = std::vector<juce::Rectangle<float>>;

constexpr float chipHeight = 12, chipPadding = 15, chipGap = 5;
constexpr int pixelsPerColumn = 238, cellHeight = 20;
constexpr double usedShareOfWidth = 494.0 / 509.0;

/// Returns the x coordinate where the second column of articulation buttons begins. The labels for the microphone
/// positions (chips) begin a little further to the right.
int getSecondColumnX(int rowWidth)
{
    const int width = rowWidth - 20, columns = width / pixelsPerColumn;
    return columns < 2 ? 234 : std::max(static_cast<int>(width * usedShareOfWidth / columns), 234);
}

Chips layOutOnRow(int rowWidth, int firstX, std::span<const float> textWidths)
{
    Chips chips;
    int used = 0;
    for (const float textWidth : textWidths)
    {
        const float width = textWidth + chipPadding;
        if (static_cast<float>(std::max(firstX, 283) + used) + width > static_cast<float>(rowWidth - 82))
            break;
        chips.emplace_back(static_cast<float>(firstX + used), instrumentRowHeight * 0.5f - 5, width, chipHeight);
        used += static_cast<int>(width + chipGap);
    }
    return chips;
}

void arrangeRectsCentre(std::span<juce::Rectangle<float>> chips, int line, int rowWidth, int usedWidth)
{
    const auto centreY = static_cast<float>(instrumentRowHeight * line + (instrumentRowHeight - 2) / 2);
    float x = static_cast<float>(rowWidth - usedWidth) * 0.5f + 19;
    for (auto& chip : chips)
    {
        chip.setPosition(x, centreY - chipHeight / 2);
        x += chip.getWidth() + chipGap;
    }
}

} // namespace

ChipLayout layOutChips(int rowWidth, std::span<const float> textWidths)
{
    const int columnX = getSecondColumnX(rowWidth);
    ChipLayout layout{.iconX = columnX + 21, .onRow = layOutOnRow(rowWidth, columnX + 35, textWidths)};

    std::size_t lineStart = 0;
    int used = 0;
    const auto centreLine = [&]
    { arrangeRectsCentre(std::span(layout.onPanel).subspan(lineStart), layout.panelLineCount, rowWidth, used); };
    for (const float textWidth : textWidths)
    {
        const int step = static_cast<int>(textWidth + (chipPadding + chipGap));
        if (used + step > rowWidth - 48)
        {
            centreLine();
            ++layout.panelLineCount;
            lineStart = layout.onPanel.size();
            used = 0;
        }
        layout.onPanel.emplace_back(textWidth + chipPadding, chipHeight);
        used += step;
    }
    centreLine();
    return layout;
}

std::vector<juce::Rectangle<int>> layOutArticulationCells(int width, int count)
{
    const int columns = std::max(width / pixelsPerColumn, 2);
    const int rows = (count + columns - 1) / columns;
    const int columnWidth = std::max(juce::roundToInt(width * usedShareOfWidth) / columns, 233);

    std::vector<juce::Rectangle<int>> cells;
    for (int index = 0; index < count; ++index)
        cells.emplace_back(columnWidth * (index / rows) + 10, index % rows * cellHeight, columnWidth - 10,
                           cellHeight - 1);
    return cells;
}

int getArticulationCellsHeight(int count)
{
    return (count + 1) / 2 * cellHeight + 5;
}

} // namespace Sampler
