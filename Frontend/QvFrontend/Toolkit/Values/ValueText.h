// How the value editor shows an integer, and how it reads one that was typed.

#pragma once

#include <optional>
#include <string>

namespace Sampler
{

enum class ValueType
{
    /// "C3"
    NOTE_NAME,
    /// "250 ms", and "1.5 s" above a second
    MILLISECONDS,
    /// "CC064"
    CC_NAME,
    NUMBER,
    /// Shown one higher than it is.
    NUMBER_PLUS_ONE
};

std::string formatValue(ValueType type, int value);

/// Letters around a number are passed over, and a comma is a point. None for a text without digits.
std::optional<double> parseNumber(const std::string& text);

/// Reads numbers like `parseNumber`. None also for a note that can't be read and for a number beyond 32 bits.
std::optional<int> parseValue(ValueType type, const std::string& text);

} // namespace Sampler
