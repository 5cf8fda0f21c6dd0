// Calculates the new positions of an instrument's key switches. They change if the user drags them on the keyboard, or
// if the user changes the playable range so that it overlaps the key switches.

#pragma once

#include "QvBackend/ModelTree/KeySet.h"

#include <cstdint>
#include <vector>

namespace Sampler::KeySwitchMoves
{

/// The keys of an instrument's key switches, in ascending order. The functions below return the new keys in the same
/// order. If the moved key switches don't fit on the keyboard, the functions return the old keys.
using Notes = std::vector<int>;

/// A range of keys. `end` is the key after the last key of the range.
struct Span
{
    int start = numberOfKeys, end = numberOfKeys;

    int getLength() const { return end - start; }
    bool operator==(const Span&) const = default;
};

/// The parts of the keyboard that are used by active articulations and presets, by all articulations and presets, and
/// by key switches.
struct Layout
{
    Span active, all, switches;

    bool operator==(const Layout&) const = default;
};

Span getSpan(const KeySet& keys);
Layout getLayout(const KeySet& activeKeys, const KeySet& allKeys, const Notes& notes);

/// Moves all key switches by `delta` keys, or by less if one of them would leave the keyboard. They can't be dragged to
/// the last key, which is 127.
Notes drag(const Notes& notes, int delta);

/// Call this after the user has dragged the key switches up by `shift` keys. The first key switch returns to its old
/// key, and the others follow on the next keys. They skip the keys from `rangeLow` to `rangeHigh`, which are reserved
/// for playing.
Notes reset(const Notes& notes, std::int64_t shift, std::int64_t rangeLow, std::int64_t rangeHigh);

/// If key switches overlap the playable range, moves them above or below it. `before` is the layout before the user's
/// last change. It helps to choose the direction: for example, if the user has moved the key switches up, they continue
/// upwards.
Notes fixOverlappingKS(const Notes& notes, const KeySet& activeKeys, const KeySet& allKeys, const Layout& before);

} // namespace Sampler::KeySwitchMoves
