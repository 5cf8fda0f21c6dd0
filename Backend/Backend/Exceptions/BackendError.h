// A failure of a model, a file, a web call or the library.

#pragma once

#include "Backend/Exceptions/Error.h"

namespace Sampler
{

/// `what()` is the message, a line break and the title. Subclasses need only `using BackendError::BackendError;`.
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
