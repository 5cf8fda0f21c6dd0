// Reading tempo and time signature from meta events, which a host may deliver malformed.

#pragma once

#include <cstdint>
#include <optional>
#include <span>

namespace Sampler
{

struct TimeSignature
{
    int numerator = 0;
    int denominator = 0;

    /// Whether the engine can take it.
    bool isValid() const { return numerator > 0 && numerator <= 0xffff && denominator > 0 && denominator <= 0xffff; }

    bool operator==(const TimeSignature&) const = default;
};

// Both take the whole event, from FF on, and answer nothing for one of another type or without a usable value.

/// In beats per minute.
std::optional<double> parseTempoEvent(std::span<const std::uint8_t> event);
std::optional<TimeSignature> parseTimeSignatureEvent(std::span<const std::uint8_t> event);

} // namespace Sampler
