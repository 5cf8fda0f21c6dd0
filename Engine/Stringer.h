// Joins strings and integers into one string.

#pragma once

#include <concepts>
#include <string>

namespace Sampler
{

template <typename... Values>
std::string stringer(const Values&... values)
{
    std::string text;
    const auto append = [&text]<typename Value>(const Value& value)
    {
        if constexpr (std::integral<Value> && !std::same_as<Value, char>)
            text += std::to_string(value);
        else
            text += value;
    };
    (append(values), ...);
    return text;
}

} // namespace Sampler
