// Functions that add messages to the console of this process (see `ConsoleModel`). They are thread-safe, but don't call
// them on the audio thread, because they allocate memory and write to the log file.

#pragma once

#include "Backend/Console/ConsoleMessage.h"

#include <source_location>
#include <string_view>
#include <utility>
#include <vector>

namespace Sampler
{

/// Adds a message to the console. The message contains the place in the source code that calls this function.
void report(ConsoleMessageSeverity severity, std::string_view title, std::string_view text,
            std::string_view detail = {}, std::source_location place = std::source_location::current());

/// Call this only in a `catch` block. Adds the current exception to the console as an ERROR. The details are the text
/// of the exception and of all nested ones, or "Unknown error." if it isn't a `std::exception`. A fatal `Error` is
/// reported as FATAL and then rethrown.
void reportCurrentException(std::string_view title, std::string_view text,
                            std::source_location place = std::source_location::current());

/// The default title and text for error messages. Use them if there is nothing more specific to say about the action.
inline constexpr std::string_view functionErrorTitle = "Function Error";
inline constexpr std::string_view functionErrorText = "Error while performing function.";

/// Runs the action and returns true. If the action throws an exception, passes it to `reportCurrentException` and
/// returns false.
template <typename Action>
bool runGuarded(std::string_view title, std::string_view text, Action&& action,
                std::source_location place = std::source_location::current())
{
    try
    {
        std::forward<Action>(action)();
        return true;
    }
    catch (...)
    {
        reportCurrentException(title, text, place);
        return false;
    }
}

/// While this object exists, the messages that this thread reports are delayed. They are added to the console when the
/// object is destroyed. If a thread has several such objects, the messages wait until the outermost one is destroyed.
///
/// If the constructor of a singleton may report something, create a ReportHold before the singleton's static variable.
/// Otherwise, the report could use a console that isn't complete yet, or two threads could wait for each other forever.
class ReportHold
{
public:
    ReportHold();
    ~ReportHold();

    ReportHold(const ReportHold&) = delete;
    ReportHold& operator=(const ReportHold&) = delete;

private:
    friend void report(ConsoleMessageSeverity, std::string_view, std::string_view, std::string_view,
                       std::source_location);

    std::vector<ConsoleMessage> messages;
};

} // namespace Sampler
