// One stereo output of the plug-in.

#pragma once

#include <cstdint>
#include <string>

namespace Sampler
{

struct Bus
{
    /// 0 is the main output pair.
    std::int32_t index = 0;
    /// The host's channels, counted from 1.
    std::int32_t leftChannel = 0;
    std::int32_t rightChannel = 0;

    /// Returns "main", "3 4", "5 6" and so on. There is no slash, because the engine doesn't allow one in a name.
    std::string getEngineBusName() const { return index == 0 ? "main" : channelPair(' '); }

    /// Returns "1/2", "3/4" and so on.
    std::string getClientBusName() const { return channelPair('/'); }

    bool operator==(const Bus&) const = default;

private:
    std::string channelPair(char separator) const
    {
        return std::to_string(2 * index + 1) + separator + std::to_string(2 * index + 2);
    }
};

} // namespace Sampler
