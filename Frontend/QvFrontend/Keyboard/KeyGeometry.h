// Calculates the positions of the keys on a piano keyboard.

#pragma once

#include <juce_core/juce_core.h>

#include <array>
#include <cmath>

namespace Sampler::KeyGeometry
{

constexpr bool isBlack(int note)
{
    return (0x54A >> ((note % 12 + 12) % 12) & 1) != 0;
}

/// Returns the left and the right edge of a key in whole pixels. Note 0 begins at 0, and notes below 0 have negative
/// positions. `blackKeyShare` is the width of a black key relative to a white key. It doesn't change where the black
/// key begins.
inline juce::Range<float> getSpan(int note, float whiteKeyWidth, float blackKeyShare)
{
    constexpr std::array starts{0.0f, 0.7f, 1.0f, 1.7f, 2.0f, 3.0f, 3.7f, 4.0f, 4.7f, 5.0f, 5.7f, 6.0f};
    const int place = (note % 12 + 12) % 12, octave = (note - place) / 12;
    const float start = static_cast<float>(octave * 7) * whiteKeyWidth + starts[place] * whiteKeyWidth + 0.5f;
    const float width = isBlack(note) ? blackKeyShare * whiteKeyWidth : whiteKeyWidth;
    return {std::floor(start), std::floor(start + width)};
}

} // namespace Sampler::KeyGeometry
