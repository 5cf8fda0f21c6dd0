// A failure of a model, a file, a web call or the library.

#pragma once

#include "Backend/Exceptions/Error.h"

namespace Sampler
{

/// `what()` is the message, a line break and the title. Subclasses need only `using BackendError::BackendError;`.
class BackendError : public TracedError
{
public:
    BackendError(const std::string& errorFile, std::uint32_t errorLine, const std::string& errorTitle,
                 const std::string& errorMessage, bool isFatalError = false)
        : TracedError(errorMessage + "\n" + errorTitle, errorFile, errorLine, errorTitle, errorMessage, isFatalError)
    {
    }

    explicit BackendError(const std::string& errorMessage)
        : BackendError("Sampler/Backend/Source/Backend/Exceptions/BackendError", 38, "", errorMessage)
    {
    }
};

} // namespace Sampler
