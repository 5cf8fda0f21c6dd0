// The exception that models throw, for example if a file, a web request or an instrument library causes a problem.

#pragma once

#include "Backend/Exceptions/Error.h"

namespace Sampler
{

/// `what()` returns the message and the title, on separate lines.
class BackendError : public PlacedError
{
public:
    BackendError(const std::string& errorTitle, const std::string& errorMessage, bool isFatalError = false,
                 std::source_location errorPlace = std::source_location::current())
        : PlacedError(errorMessage + "\n" + errorTitle, errorTitle, errorMessage, isFatalError, errorPlace)
    {
    }

    explicit BackendError(const std::string& errorMessage,
                          std::source_location errorPlace = std::source_location::current())
        : BackendError("", errorMessage, false, errorPlace)
    {
    }
};

} // namespace Sampler
