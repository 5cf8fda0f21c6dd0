// The chords that the detection knows and the arranger plays.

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
    /// Semitones above the root, in the order in which the arranger gives them to its voices.
    std::vector<int> intervals;
};

namespace QvMidiChords
{

/// Of several chords that fit the same notes, the detection reports the first. Documents store indices into this.
std::span<const QvMidiChord> getAll();

/// Null for an unknown name.
const QvMidiChord* find(std::string_view name);

} // namespace QvMidiChords
} // namespace Sampler
