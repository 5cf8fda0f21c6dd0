#include "SongPosition.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Sampler
{
namespace
{

/// Some hosts count in ticks of 1/1920.
constexpr double evenness = 0.001;

std::array<double, 5> readInEveryWay(const SongPosition::Fields& fields)
{
    const double quartersPerBeat = 4.0 / fields.beatUnit;
    const double bar = fields.bar * fields.beatsPerBar * quartersPerBeat;
    const double wholeBeats = std::floor(fields.barBeat);
    return {
        // Ardour: whole beats, and the rest in quarter notes.
        bar + wholeBeats * quartersPerBeat + (fields.barBeat - wholeBeats),
        // As LV2 defines it.
        bar + fields.barBeat * quartersPerBeat,
        fields.beat * quartersPerBeat,
        // Hosts built with JUCE: quarter notes.
        bar + fields.barBeat,
        fields.beat,
    };
}

} // namespace

std::optional<double> SongPosition::read(const Fields& fields)
{
    const auto positions = readInEveryWay(fields);
    const double expected = lastPosition + (fields.frame - lastFrame) / sampleRate * fields.beatsPerMinute / 60.0;
    const auto isEven = [&](double position) { return std::abs(position - expected) < evenness; };
    const auto isTold = [](double position) { return std::isfinite(position); };

    // After a jump across a change of tempo none is even, and the last way holds.
    if (!isEven(positions[way]))
        if (const auto even = std::ranges::find_if(positions, isEven); even != positions.end())
            way = even - positions.begin();
    if (!isTold(positions[way]))
        way = std::ranges::find_if(positions, isTold) - positions.begin();
    if (way == positions.size())
    {
        way = 0;
        return std::nullopt;
    }
    lastFrame = fields.frame;
    return lastPosition = positions[way];
}

} // namespace Sampler
