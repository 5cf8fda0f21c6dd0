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

// `channels` contains the MIDI channel of each instrument. The instrument with index `from` is moved to the place
// before the instrument with index `to`. If `to` is too large, it is moved to the end.

/// The sequence of channels stays the same. So each instrument gets the channel that belongs to its new place.
InstrumentOrder moveOverChannels(const std::vector<int>& channels, std::size_t from, std::size_t to);

/// The moved instrument gets the channel of the instrument with index `to`. That instrument and those behind it move to
/// higher channels until there is no conflict. At the end of the list, the moved instrument gets the next higher
/// channel. Several instruments can share channel 16.
InstrumentOrder moveOntoChannel(const std::vector<int>& channels, std::size_t from, std::size_t to);

} // namespace Sampler
