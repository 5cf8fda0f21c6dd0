// The short ways to report to the process's console. Any thread may use them, but they allocate and write the log:
// the audio thread hands its reports to the message thread.

#pragma once

#include "Backend/Console/ConsoleMessage.h"

#include <source_location>
#include <string_view>
#include <utility>
#include <vector>

namespace Sampler
{

/// Each names the place that it is called from.
void report(ConsoleMessageSeverity severity, std::string_view title, std::string_view text,
            std::string_view detail = {}, std::source_location place = std::source_location::current());

/// Only inside a `catch` block. Reports the exception as an ERROR whose detail is its text with all nested ones, or
/// "Unknown error.". A fatal `Error` is reported as FATAL and then rethrown.
void reportCurrentException(std::string_view title, std::string_view text,
                            std::source_location place = std::source_location::current());

/// What is reported for an action that has no texts of its own.
inline constexpr std::string_view functionErrorTitle = "Function Error";
inline constexpr std::string_view functionErrorText = "Error while performing function.";

/// Runs the action and hands whatever it throws to `reportCurrentException`. True when nothing was thrown.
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

/// Keeps back what this thread reports through the functions above, until the thread's outermost hold ends.
///
/// Stands before the static of a process-wide object that reports while it is built. The console and the file manager
/// need each other: without a hold a report would re-enter an unfinished object, or two threads would each wait in the
/// other's static guard.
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
