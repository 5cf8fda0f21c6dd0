// The chords that QvMidiChordDetection recognises and QvMidiChordArranger plays.

#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Sampler
{

struct QvMidiChord
{
    std::string name;
    /// In semitones above the root. QvMidiChordArranger distributes them among the instruments in this order.
    std::vector<int> intervals;
};

namespace QvMidiChords
{

/// If several chords consist of the same notes, the first one is detected. Don't change the order, because saved
/// projects contain indices into this list.
std::span<const QvMidiChord> getAll();

/// Returns null if there is no chord with this name.
const QvMidiChord* find(std::string_view name);

} // namespace QvMidiChords
} // namespace Sampler
