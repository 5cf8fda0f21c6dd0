// Sets of MIDI keys, or of program or controller values. Nothing here allocates.

#pragma once

#include <bitset>

namespace Sampler
{

inline constexpr int numberOfKeys = 128;

/// Bit n stands for key n.
using KeySet = std::bitset<numberOfKeys>;

constexpr bool isKey(int value)
{
    return value >= 0 && value < numberOfKeys;
}

/// False for a number that is no key.
bool containsKey(const KeySet& keys, int key);

/// The keys from `low` to `high`, both included. Numbers that are no keys are left out.
KeySet makeKeyRange(int low, int high);

/// The keys to press so that `keys` sound under a transposition: a positive one moves them down.
KeySet untranspose(const KeySet& keys, int transposition);

/// The values that a switch answers to: its own, and as a range all above it too. Empty when the value is no key.
KeySet makeSwitchBitmap(int switchValue, bool switchIsRange);

} // namespace Sampler
