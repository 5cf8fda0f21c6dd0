#include "QvFrontend/ArticulationMap/Editing/InstrumentOrder.h"

#include <algorithm>

namespace Sampler
{
namespace
{

int getNextChannel(int channel)
{
    constexpr int lastChannel = 16;
    return std::min(channel, lastChannel - 1) + 1;
}

/// Moves the instrument in the list. In the result, all instruments still have their old channels.
InstrumentOrder move(const std::vector<int>& channels, std::size_t from, std::size_t to)
{
    InstrumentOrder order;
    for (std::size_t index = 0; index <= channels.size(); ++index)
    {
        if (index == std::min(to, channels.size()))
            order.push_back({from, channels[from]});
        if (index != from && index < channels.size())
            order.push_back({index, channels[index]});
    }
    return order;
}

} // namespace

InstrumentOrder moveAndKeepChannelSequence(const std::vector<int>& channels, std::size_t from, std::size_t to)
{
    if (channels.size() < 2)
        return {};
    auto order = move(channels, from, to);
    for (std::size_t place = 0; place < order.size(); ++place)
        order[place].midiChannel = channels[place];
    return order;
}

InstrumentOrder moveAndTakeOverChannel(const std::vector<int>& channels, std::size_t from, std::size_t to)
{
    if (from == std::min(to, channels.size() - 1))
        return {};
    auto order = move(channels, from, to);
    auto given = std::ranges::find(order, from, &InstrumentPlace::index);
    given->midiChannel = to < channels.size() ? channels[to] : getNextChannel(channels.back());
    for (auto next = given + 1; next != order.end() && next->midiChannel <= given->midiChannel; given = next++)
        next->midiChannel = getNextChannel(given->midiChannel);
    return order;
}

} // namespace Sampler
