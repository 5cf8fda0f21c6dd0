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
    /// The chips (labels of microphone positions) that fit into the row. If there are more, the user has to open a
    /// panel below the row to see them.
    std::vector<juce::Rectangle<float>> onRow;
    /// The chips of all microphone positions in the panel below the row. They are in one or more centred lines.
    std::vector<juce::Rectangle<float>> onPanel;
    int panelLineCount = 1;
};

ChipLayout layOutChips(int rowWidth, std::span<const float> textWidths);

/// Returns an area for each articulation button. A button can be narrower than its area. The areas fill the first
/// column from top to bottom, then the second column, and so on.
std::vector<juce::Rectangle<int>> layOutArticulationCells(int width, int count);

/// Returns the height that `count` buttons need in two columns. A wide list has more columns, and doesn't use all of
/// this height.
int getArticulationCellsHeight(int count);

} // namespace Sampler
