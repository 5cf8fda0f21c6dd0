// Calculates the layout of the library page. Each series has a tile for each of its collections.

#pragma once

#include <juce_graphics/juce_graphics.h>

#include <optional>

namespace Sampler
{

struct SeriesLayout
{
    std::vector<juce::Rectangle<int>> tiles;
    /// The instrument list of the open collection. It is below the line of tiles that contains the collection's tile.
    /// If no collection is open, this area is empty.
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
