// The error wrapper of the user interface: no exception may reach the host from a callback, a timer or a paint.

#pragma once

#include "Backend/Console/Reporting.h"

namespace Sampler
{

/// Only inside a `catch` block. As reportCurrentException(), but nothing leaves: not a fatal error either.
void reportFailure(std::string_view title, std::string_view text,
                   std::source_location place = std::source_location::current()) noexcept;

/// Runs the action and reports whatever it throws, a fatal error as FATAL. True when nothing was thrown.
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
