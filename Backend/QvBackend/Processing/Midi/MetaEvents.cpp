#include "QvBackend/Processing/Midi/MetaEvents.h"

#include <algorithm>

namespace Sampler
{
namespace
{

constexpr std::uint8_t tempoType = 0x51;
constexpr std::uint8_t timeSignatureType = 0x58;

/// Returns the data bytes of a meta event, without the leading FF, type and length. Returns an empty span if the event
/// has another type or is malformed.
std::span<const std::uint8_t> dataOf(std::span<const std::uint8_t> event, std::uint8_t type)
{
    if (event.size() < 2 || event[1] != type)
        return {};
    std::size_t length = 0;
    for (std::size_t index = 2; index < std::min<std::size_t>(event.size(), 6); ++index)
    {
        length = length << 7 | (event[index] & 0x7f);
        if (event[index] < 0x80)
            return event.subspan(index + 1, std::min(length, event.size() - index - 1));
    }
    return {};
}

} // namespace

std::optional<double> parseTempoEvent(std::span<const std::uint8_t> event)
{
    const auto data = dataOf(event, tempoType);
    const int microseconds = data.size() < 3 ? 0 : data[0] << 16 | data[1] << 8 | data[2];
    return microseconds > 0 ? std::optional(60'000'000.0 / microseconds) : std::nullopt;
}

std::optional<TimeSignature> parseTimeSignatureEvent(std::span<const std::uint8_t> event)
{
    const auto data = dataOf(event, timeSignatureType);
    if (data.size() < 2)
        return std::nullopt;
    const TimeSignature signature{data[0], 1 << std::min<int>(data[1], 16)};
    return signature.isValid() ? std::optional(signature) : std::nullopt;
}

} // namespace Sampler
