// Which order and which MIDI channels the instruments get when one of them is moved.

#pragma once

#include <cstddef>
#include <vector>

namespace Sampler
{

struct InstrumentPlace
{
    /// Of the instrument, before the move.
    std::size_t index;
    int midiChannel;

    bool operator==(const InstrumentPlace&) const = default;
};

/// All instruments in their new order, or none when nothing is to change.
using InstrumentOrder = std::vector<InstrumentPlace>;

// `channels` are those of the instruments in their order. The one at `from` goes before the one at `to`, or to the end.

/// The channels stay with the places.
InstrumentOrder moveOverChannels(const std::vector<int>& channels, std::size_t from, std::size_t to);

/// It takes the channel of the instrument at `to`, and those that are in the way move up; at the end it gets the next
/// channel. Channel 16 is shared.
InstrumentOrder moveOntoChannel(const std::vector<int>& channels, std::size_t from, std::size_t to);

} // namespace Sampler
