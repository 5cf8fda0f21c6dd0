// The colours and the text sizes of all views. QvLookAndFeel returns the colour or the font for each name.

#pragma once

#include <cstdint>

namespace Sampler
{

/// Don't change these numbers, because the performance scripts of instruments use them.
enum class QvColours : std::int32_t
{
    light = 0,      ///< eeeeee
    text = 1,       ///< 9b9b9b
    window = 2,     ///< 0d0d0d
    darkPanel = 3,  ///< 151515
    panel = 4,      ///< 181818
    widget = 5,     ///< 1c1c1c
    raised = 6,     ///< 2d2d2d
    divider = 7,    ///< 404040
    outline = 8,    ///< 4d4d4d
    black = 9,      ///< 000000
    row = 10,       ///< 242424
    warmPanel = 11, ///< 1c1919
    silver = 12,    ///< dbdbdb
    transparent = 13,
    well = 14,    ///< 0c0c0c
    dimText = 15, ///< 5d5d5d
};

/// Accent colours.
enum class QvStyleSheetColors : std::int32_t
{
    amber = 0,    ///< ecaf23
    blue = 1,     ///< 0073d7
    darkBlue = 2, ///< 0061b2
    red = 3,      ///< ca2226
    darkRed = 4,  ///< ad1e22
    sand = 5,     ///< c0955c
    olive = 6,    ///< 6d954a
    green = 7,    ///< 3f8a58
    teal = 8,     ///< 3e8976
    slate = 9,    ///< 49707a
    indigo = 10,  ///< 4c597c
    violet = 11,  ///< 6e527a
    rose = 12,    ///< 984d6a
    brick = 13,   ///< 9d4b40
};

/// The text sizes. QvLookAndFeel.cpp uses these numbers as the indices of a table. Any other number selects 14 points.
enum class QvFont : std::int32_t
{
    title = 0,   ///< 20 points
    heading = 1, ///< 17.5
    large = 2,   ///< 16
    normal = 3,  ///< 14.5
    small = 4,   ///< 13.5
    tiny = 5,    ///< 12
};

enum class QvKeyboardKeyColor : std::uint32_t
{
    ordinary = 0xffffffff,
    keySwitch = 0xffebc38e,
};

} // namespace Sampler
