// Catches and reports the exceptions of the user interface. Callbacks, timers and paint functions are called by the
// host, which must never receive an exception.

#pragma once

#include "Backend/Console/Reporting.h"

namespace Sampler
{

/// Call this only in a `catch` block. Works like reportCurrentException(), but doesn't rethrow fatal errors.
void reportFailure(std::string_view title, std::string_view text,
                   std::source_location place = std::source_location::current()) noexcept;

/// Runs the action, and reports all exceptions in the console. Returns true if there was no exception.
template <typename Action>
bool runAndReport(std::string_view title, std::string_view text, Action&& action,
                  std::source_location place = std::source_location::current()) noexcept
{
    try
    {
        std::forward<Action>(action)();
        return true;
    }
    catch (...)
    {
        reportFailure(title, text, place);
        return false;
    }
}

template <typename Action>
bool runAndReport(Action&& action, std::source_location place = std::source_location::current()) noexcept
{
    return runAndReport(functionErrorTitle, functionErrorText, std::forward<Action>(action), place);
}

} // namespace Sampler
