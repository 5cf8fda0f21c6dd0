#include "QvFrontend/Library/LibraryLayout.h"

namespace Sampler
{
namespace
{

constexpr int smallestTileWidth = 341, smallestTileHeight = 184;
constexpr int tileGap = 15, tileTop = 72, lineHeight = 226;

/// `pixels` is a length in the smallest possible tile. Returns the corresponding length in a tile with the width
/// `tileWidth`.
float scaleWithTile(int pixels, int tileWidth)
{
    return static_cast<float>(tileWidth) * (static_cast<float>(pixels) / smallestTileWidth);
}

/// The instrument list is as wide as a line of tiles, but at least as wide as two tiles.
int getListWidth(int tilesInLine, int tileWidth)
{
    const int start = std::max(tilesInLine - 1, 1) * (tileWidth + tileGap) + 163;
    return static_cast<int>(static_cast<float>(start) + scaleWithTile(163, tileWidth) + tileGap);
}

} // namespace

SeriesLayout layOutSeries(int width, int tileCount, std::optional<int> openTile, int listHeight)
{
    const int columns = std::max((width - 21) / (tileGap / 2 + smallestTileWidth), 2);
    const int tileWidth = std::max((width / 2 - tileGap * columns - 6) / columns + 179, smallestTileWidth);
    const int tileHeight = std::max(tileWidth * 32 / smallestTileWidth + 152, smallestTileHeight);
    const int openLine = openTile.value_or(0) / columns;
    const int shift = openTile ? listHeight + tileHeight - smallestTileHeight : 0;

    SeriesLayout layout;
    for (int index = 0; index < tileCount; ++index)
    {
        const int line = index / columns;
        layout.tiles.emplace_back(index % columns * (tileGap + tileWidth),
                                  tileTop + line * lineHeight + (line > openLine ? shift : 0), tileWidth, tileHeight);
    }
    if (openTile)
        layout.list = {0, tileTop + (openLine + 1) * (tileHeight + 42) - 22,
                       getListWidth(std::min(columns, tileCount), tileWidth), listHeight};
    layout.height = tileTop + lineHeight * (std::max(tileCount - 1, 1) / columns + 1) + shift;
    return layout;
}

TileLayout layOutTile(int width, int height)
{
    const auto scaled = [width](int pixels) { return juce::roundToInt(scaleWithTile(pixels, width)); };
    const juce::Rectangle card(0, 0, scaled(163) + 178, height);
    const int textX = scaled(60) + 60, textWidth = card.getRight() - 10 - textX;
    const int browseX = scaled(66) + 136;
    return {.card = card,
            .title = {textX, 35, textWidth, 20},
            .subtitle = {textX, 56, textWidth, 14},
            .optionsButton = {std::min(scaled(20) + 119, browseX - 70), height - 36, 64, 20},
            .browseButton = {browseX, height - 36, scaled(31) + 92, 20}};
}

} // namespace Sampler
