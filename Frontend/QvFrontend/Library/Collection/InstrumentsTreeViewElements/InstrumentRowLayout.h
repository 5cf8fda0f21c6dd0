// Calculates the layout of an instrument in the list on the library page. Its row shows a small label, called a chip,
// for each microphone position. If the row is open, it also shows a button for each articulation.

#pragma once

#include <juce_graphics/juce_graphics.h>

#include <span>

namespace Sampler
{

inline constexpr int instrumentRowHeight = 29;

struct ChipLayout
{
    int iconX = 0;
    /// The first chips, as many as fit into the row.
    std::vector<juce::Rectangle<float>> onRow;
    /// All chips, as the panel below the row shows them. They are in one or more centred lines.
    std::vector<juce::Rectangle<float>> onPanel;
    int panelLineCount = 1;
};

ChipLayout layOutChips(int rowWidth, std::span<const float> textWidths);

/// Returns the largest possible area for each button. The buttons fill one column after the other.
std::vector<juce::Rectangle<int>> layOutArticulationCells(int width, int count);

/// Returns the height for two columns. This is always enough, because there are at least two columns.
int getArticulationCellsHeight(int count);

} // namespace Sampler
