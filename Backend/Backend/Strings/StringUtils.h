// Text functions on UTF-8 strings. Character tests work on bytes. All may run on any thread.

#pragma once

#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Sampler::StringUtils
{

/// The pieces between the delimiters, empty ones included. An empty delimiter gives the text alone.
std::vector<std::string> split(std::string_view text, std::string_view delimiter);
std::string join(const std::vector<std::string>& items, std::string_view separator);

/// Splits a command line at single blanks. A token that begins with a quote runs to the matching quote.
std::vector<std::string> parse(std::string_view commandLine);

void replaceAll(std::string& text, std::string_view search, std::string_view replacement);
bool startsWith(std::string_view text, std::string_view prefix, bool caseSensitive = true);
bool endsWith(std::string_view text, std::string_view suffix, bool caseSensitive = true);

/// Replaces every "${NAME}" by the variable's value (nothing when it is unset), also inside the values.
std::string expandEnvironmentVariables(std::string_view text);

/// A random UUID of version 4 in lower case.
std::string generateUUID();

/// The local time, by default as "2021-05-03 14-07-09". The format is that of `strftime`.
std::string getTimeStamp(const char* format = "%Y-%m-%d %H-%M-%S");

/// The wide strings hold UTF-16 code units. Both throw `std::range_error` for text that does not convert.
std::wstring toWString(std::string_view text);
std::string toString(std::wstring_view text);

/// Exactly "true" or "false".
bool isBoolean(std::string_view text);
/// Only digits after an optional "-": "" and "-" pass.
bool isInteger(std::string_view text);
/// Digits, at least one, with at most one "." after an optional "-".
bool isNumeric(std::string_view text);
/// Not empty, and no byte above "9".
bool isVersionNumber(std::string_view text);

/// Throws `std::invalid_argument` or `std::out_of_range` when a position that it compares is no `int`.
bool versionIsSameOrLater(std::string_view version, std::string_view other);
std::string truncateToMaxThreePositions(std::string_view version);

/// Joins with one "/"; an empty base gives an absolute path.
std::string appendPath(std::string_view base, std::string_view part);

bool isAnHTMLPage(std::string_view text);

/// Texts and numbers, one after the other.
template <typename... Values>
std::string concat(const Values&... values)
{
    std::string result;
    const auto append = [&result]<typename Value>(const Value& value)
    {
        if constexpr (std::is_arithmetic_v<Value> && !std::is_same_v<Value, char>)
            result += std::to_string(value);
        else
            result += value;
    };
    (append(values), ...);
    return result;
}

} // namespace Sampler::StringUtils
