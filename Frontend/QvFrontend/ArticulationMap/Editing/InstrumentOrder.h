// Calculates the new order and MIDI channels of the instruments when the user moves one of them.

#pragma once

#include <cstddef>
#include <vector>

namespace Sampler
{

struct InstrumentPlace
{
    /// The index of the instrument before the move.
    std::size_t index;
    int midiChannel;

    bool operator==(const InstrumentPlace&) const = default;
};

/// All instruments in their new order. Empty if nothing changes.
using InstrumentOrder = std::vector<InstrumentPlace>;

// These functions move the instrument with index `from` to the place before the instrument with index `to`. If `to` is
// too large, they move it to the end. `channels` contains the MIDI channel of each instrument.

/// The sequence of channels stays the same. So each instrument gets the channel that belongs to its new place.
InstrumentOrder moveAndKeepChannelSequence(const std::vector<int>& channels, std::size_t from, std::size_t to);

/// The moved instrument gets the channel of the instrument with index `to`. If it moves to the end, its new channel is
/// one higher than that of the instrument above it. Instruments below the moved one get higher channels if theirs are
/// already taken. The highest channel is 16, so several instruments can share it.
InstrumentOrder moveAndTakeOverChannel(const std::vector<int>& channels, std::size_t from, std::size_t to);

} // namespace Sampler
