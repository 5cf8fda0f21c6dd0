// Functions for UTF-8 texts. All of them are thread-safe. Functions that check or compare characters only support ASCII
// characters: for example, they don't know that "Ä" is the upper case of "ä".

#pragma once

#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Sampler::StringUtils
{

/// Returns the parts between the delimiters, including empty ones. If the delimiter is empty, returns the whole text as
/// one part.
std::vector<std::string> split(std::string_view text, std::string_view delimiter);
std::string join(const std::vector<std::string>& items, std::string_view separator);

/// Splits a command line at each space. If a part begins with a quotation mark, it ends at the next one of the same
/// kind.
std::vector<std::string> parse(std::string_view commandLine);

void replaceAll(std::string& text, std::string_view search, std::string_view replacement);
bool startsWith(std::string_view text, std::string_view prefix, bool caseSensitive = true);
bool endsWith(std::string_view text, std::string_view suffix, bool caseSensitive = true);

/// Replaces every "${NAME}" with the value of this environment variable, or removes it if the variable isn't set. If
/// the value contains other variables, they are replaced too.
std::string expandEnvironmentVariables(std::string_view text);

/// Returns a random UUID (version 4) in lower case.
std::string generateUUID();

/// Returns the local time. The format is that of `strftime`, and the default looks like "2021-05-03 14-07-09".
std::string getTimeStamp(const char* format = "%Y-%m-%d %H-%M-%S");

/// Convert between UTF-8 and UTF-16. Each character of the wide string is a UTF-16 code unit, even on systems where
/// wchar_t has 32 bits. Both functions throw `std::range_error` if the text isn't valid.
std::wstring toWString(std::string_view text);
std::string toString(std::wstring_view text);

/// Returns true only for "true" and "false".
bool isBoolean(std::string_view text);
/// Returns true if the text consists of an optional "-" and any number of digits. So it also returns true for "" and
/// "-".
bool isInteger(std::string_view text);
/// Returns true if the text consists of an optional "-", at least one digit, and at most one ".".
bool isNumeric(std::string_view text);
/// Returns true for any text that isn't empty and has no characters above "9" in the ASCII table.
bool isVersionNumber(std::string_view text);

/// Compares version numbers such as "1.10.2". Throws `std::invalid_argument` or `std::out_of_range` if it has to
/// compare a part that isn't a valid `int`.
bool versionIsSameOrLater(std::string_view version, std::string_view other);
std::string truncateToMaxThreePositions(std::string_view version);

/// Joins two parts of a path with exactly one "/". If `base` is empty, the result begins with "/".
std::string appendPath(std::string_view base, std::string_view part);

bool isAnHTMLPage(std::string_view text);

/// Joins the values into one text. Numbers are converted with `std::to_string`.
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
