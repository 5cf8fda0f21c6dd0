// Calculates the new positions of an instrument's key switches. They change if the user drags the key switches on the
// keyboard, or if the user drags the keys that are reserved for playing onto them.

#pragma once

#include "QvBackend/ModelTree/KeySet.h"

#include <cstdint>
#include <vector>

namespace Sampler::KeySwitchMoves
{

/// The key switches, as key numbers in ascending order. Each function below returns as many keys as it receives, in the
/// same order. If one of the new keys would be outside of the keyboard, the function returns its input.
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

/// Moves all key switches by `delta` keys, but only as far as they stay in the range from 0 to 126.
Notes drag(const Notes& notes, int delta);

/// Moves the key switches back after the user has dragged them up by `shift` keys. Afterwards, they are next to each
/// other, but leave out the keys from `rangeLow` to `rangeHigh`, which are reserved for playing.
Notes reset(const Notes& notes, std::int64_t shift, std::int64_t rangeLow, std::int64_t rangeHigh);

/// If key switches lie on keys that are reserved for playing, moves them away. `before` is the layout before the last
/// change. It decides whether the key switches move up or down.
Notes fixOverlappingKS(const Notes& notes, const KeySet& activeKeys, const KeySet& allKeys, const Layout& before);

} // namespace Sampler::KeySwitchMoves
