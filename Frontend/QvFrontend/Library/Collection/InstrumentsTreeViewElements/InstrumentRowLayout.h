// Where an instrument's row puts the chips of its microphone positions, and the buttons of its articulations.

#pragma once

#include <juce_graphics/juce_graphics.h>

#include <span>

namespace Sampler
{

inline constexpr int instrumentRowHeight = 29;

struct ChipLayout
{
    int iconX = 0;
    /// The first chips, as many as fit on the row.
    std::vector<juce::Rectangle<float>> onRow;
    /// All chips, in centred lines below the row.
    std::vector<juce::Rectangle<float>> onPanel;
    int panelLineCount = 1;
};

ChipLayout layOutChips(int rowWidth, std::span<const float> textWidths);

/// Column by column. Each is as wide as its button may get.
std::vector<juce::Rectangle<int>> layOutArticulationCells(int width, int count);

/// Enough for two columns, which is the least that there are.
int getArticulationCellsHeight(int count);

} // namespace Sampler
