// Where the keys of a keyboard lie.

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

/// In whole pixels from the left edge of note 0, for notes below it too. A black key's width is given as a share of a
/// white one's; it begins where one of the usual width would be centred between its neighbours.
inline juce::Range<float> getSpan(int note, float whiteKeyWidth, float blackKeyShare)
{
    constexpr std::array starts{0.0f, 0.7f, 1.0f, 1.7f, 2.0f, 3.0f, 3.7f, 4.0f, 4.7f, 5.0f, 5.7f, 6.0f};
    const int place = (note % 12 + 12) % 12, octave = (note - place) / 12;
    const float start = static_cast<float>(octave * 7) * whiteKeyWidth + starts[place] * whiteKeyWidth + 0.5f;
    const float width = isBlack(note) ? blackKeyShare * whiteKeyWidth : whiteKeyWidth;
    return {std::floor(start), std::floor(start + width)};
}

} // namespace Sampler::KeyGeometry
