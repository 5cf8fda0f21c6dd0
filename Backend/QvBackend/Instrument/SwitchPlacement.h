// Which keys, programs or controller values the switches of an instrument get.

#pragma once

#include "QvBackend/Patch/QvArticulationSwitching.h"

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace Sampler
{

/// The numbers come unchecked from documents, so they are wide enough for any sum. A result may lie outside 0 to 127:
/// such a switch answers to nothing.
struct SwitchPlacement
{
    QvArticulationSwitchType type = QvArticulationSwitchType::KEYSWITCH;
    std::int64_t keyRangeLow = 30, keyRangeHigh = 60;
    std::int64_t areaStartHighInstrument = 24, areaStartLowInstrument = 96;
    std::int64_t areaShift = 0;
    int midiChannel = 0;

    /// For one more switch: the lowest of the least used values. A key switch stays in its area and off the range.
    int findFreeValue(std::span<const int> usedValues) const;

    /// The one above. Key switches jump over the range: a key can't switch and play.
    int findNextValue(int value) const;

    /// New values for all of `count` switches. Empty for an unknown type.
    std::vector<int> distribute(std::size_t count) const;

    /// Where a block of key switches that touches the playing range goes. Nothing when it doesn't, or has no room.
    std::optional<int> findStartOffRange(int blockStart, std::size_t blockSize) const;

private:
    std::int64_t getAreaStart() const;
    bool isInRange(std::int64_t key) const { return key >= keyRangeLow && key <= keyRangeHigh; }
    bool isOffRange(std::int64_t blockStart, std::int64_t blockSize) const;
};

} // namespace Sampler
