// Reads the tempo and the time signature from MIDI meta events. Ignores malformed events, which some hosts send.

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

    /// Returns true if the engine accepts this time signature.
    bool isValid() const { return numerator > 0 && numerator <= 0xffff && denominator > 0 && denominator <= 0xffff; }

    bool operator==(const TimeSignature&) const = default;
};

// These functions expect a whole meta event, with the leading FF. They return std::nullopt if the event has another
// type, or if its values can't be used.

/// Returns the tempo in beats per minute.
std::optional<double> parseTempoEvent(std::span<const std::uint8_t> event);
std::optional<TimeSignature> parseTimeSignatureEvent(std::span<const std::uint8_t> event);

} // namespace Sampler
