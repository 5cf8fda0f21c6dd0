// Where a series puts its tiles, and a tile its parts.

#pragma once

#include <juce_graphics/juce_graphics.h>

#include <optional>

namespace Sampler
{

struct SeriesLayout
{
    std::vector<juce::Rectangle<int>> tiles;
    /// Below the line of the open tile. Empty when none is open.
    juce::Rectangle<int> list;
    int height = 0;
};

SeriesLayout layOutSeries(int width, int tileCount, std::optional<int> openTile, int listHeight);

struct TileLayout
{
    juce::Rectangle<int> card, title, subtitle, optionsButton, browseButton;
};

TileLayout layOutTile(int width, int height);

} // namespace Sampler
