// A message in the console. To add a message, use the functions in Reporting.h.

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// In debug builds, JUCE defines a macro `DEBUG`, which would break the enumeration below.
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

/// Returns the name in upper case, as "Console.json" stores it. Returns "ERROR" for an invalid value.
std::string toSeverityName(ConsoleMessageSeverity severity);
/// Returns ERROR if `name` isn't exactly the name of a severity.
ConsoleMessageSeverity fromSeverityName(std::string_view name);

struct ConsoleMessage
{
    std::string timeStamp;
    ConsoleMessageSeverity severity;
    std::string sourceFile;
    std::uint32_t line;
    /// Says what the program was doing, such as "Update Library Info".
    std::string title;
    /// Says what happened, such as "Cannot update the library.".
    std::string text;
    /// The details, often the text of an exception. May be empty or have several lines.
    std::string detail;

    bool operator==(const ConsoleMessage&) const = default;
};

} // namespace Sampler
