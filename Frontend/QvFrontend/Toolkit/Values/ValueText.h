// Converts an integer to the text that QvValueEdit shows, and reads the text that the user types.

#pragma once

#include <optional>
#include <string>

namespace Sampler
{

enum class ValueType
{
    /// Example: "C3"
    NOTE_NAME,
    /// Example: "250 ms". Times above one second are shown in seconds: "1.5 s"
    MILLISECONDS,
    /// Example: "CC064"
    CC_NAME,
    NUMBER,
    /// For numbers that users count from 1, such as MIDI channels. Example: "16" for the value 15
    NUMBER_PLUS_ONE
};

std::string formatValue(ValueType type, int value);

/// Returns the number in a text such as "1,5 s". Letters are ignored, and a comma counts as a decimal point. Returns
/// std::nullopt if the text has no digits.
std::optional<double> parseNumber(const std::string& text);

/// Converts a text of this type to its value: the reverse of formatValue(). Returns std::nullopt if the text can't be
/// read, or if the number doesn't fit into 32 bits.
std::optional<int> parseValue(ValueType type, const std::string& text);

} // namespace Sampler
