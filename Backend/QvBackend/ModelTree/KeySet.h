// Sets of MIDI keys, program numbers or controller values. The functions don't allocate memory.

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

/// Returns false if `key` isn't a valid key.
bool containsKey(const KeySet& keys, int key);

/// Returns the keys from `low` to `high`, including both. Ignores numbers that aren't valid keys.
KeySet makeKeyRange(int low, int high);

/// Returns the keys that the user has to press to hear the notes in `keys`. For example, if the transposition is 12,
/// these keys are an octave lower.
KeySet untranspose(const KeySet& keys, int transposition);

/// Returns the values that select an articulation: all values from `switchValue` to 127 if the switch is a range, and
/// otherwise only `switchValue`. Returns an empty set if the switch value isn't valid.
KeySet makeSwitchBitmap(int switchValue, bool switchIsRange);

} // namespace Sampler
