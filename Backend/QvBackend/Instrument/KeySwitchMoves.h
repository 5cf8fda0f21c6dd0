// Where an instrument's key switches go when the user moves them, or moves the playing keys onto them.

#pragma once

#include "QvBackend/ModelTree/KeySet.h"

#include <cstdint>
#include <vector>

namespace Sampler::KeySwitchMoves
{

/// Keys in ascending order. Each function answers with as many, in the same order. Where one of them would be no key it
/// answers with those that it was given.
using Notes = std::vector<int>;

/// From the lowest of some keys to the one after the highest.
struct Span
{
    int start = numberOfKeys, end = numberOfKeys;

    int getLength() const { return end - start; }
    bool operator==(const Span&) const = default;
};

/// Where the keys of the active children, those of all children, and the key switches lie.
struct Layout
{
    Span active, all, switches;

    bool operator==(const Layout&) const = default;
};

Span getSpan(const KeySet& keys);
Layout getLayout(const KeySet& activeKeys, const KeySet& allKeys, const Notes& notes);

/// No lower than 0 and no higher than 126.
Notes drag(const Notes& notes, int delta);

/// Consecutive keys from `shift` below the first, without those from `rangeLow` to `rangeHigh`.
Notes reset(const Notes& notes, std::int64_t shift, std::int64_t rangeLow, std::int64_t rangeHigh);

/// Takes them out of the playing keys. What has changed since `before` decides to which side they go.
Notes fixOverlappingKS(const Notes& notes, const KeySet& activeKeys, const KeySet& allKeys, const Layout& before);

} // namespace Sampler::KeySwitchMoves
