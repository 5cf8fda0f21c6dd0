// One report to the console, and how severe it is.

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// JUCE's build defines this macro in debug configurations, beside _DEBUG, which alone tells JUCE as much.
#undef DEBUG

namespace Sampler
{

enum class ConsoleMessageSeverity : std::int32_t
{
    TRACE,
    DEBUG,
    INFO,
    WARNING,
    ERROR,
    FATAL
};

/// The name in upper case, as "Console.json" stores it; "ERROR" for a value that is no severity.
std::string toSeverityName(ConsoleMessageSeverity severity);
/// ERROR for anything that is not exactly the name of a severity.
ConsoleMessageSeverity fromSeverityName(std::string_view name);

struct ConsoleMessage
{
    std::string timeStamp;
    ConsoleMessageSeverity severity;
    std::string sourceFile;
    std::uint32_t line;
    /// The general statement, such as "Update Library Info".
    std::string title;
    /// The particular message, such as "Cannot update the library.".
    std::string text;
    /// Often the text of an exception: may be empty or span several lines.
    std::string detail;

    bool operator==(const ConsoleMessage&) const = default;
};

} // namespace Sampler
