// The base class for exceptions of the user interface. Models throw a BackendError instead.

#pragma once

#include "Backend/Exceptions/Error.h"

namespace Sampler
{

/// `what()` returns the message, the title, and the place in the source code, on separate lines.
class FrontendError : public PlacedError
{
public:
    FrontendError(const std::string& errorTitle, const std::string& errorMessage, bool isFatalError = false,
                  std::source_location errorPlace = std::source_location::current())
        : PlacedError(errorMessage + "\n" + errorTitle + "\nFile: \"" + errorPlace.file_name() +
                          "\" Line: " + std::to_string(errorPlace.line()),
                      errorTitle, errorMessage, isFatalError, errorPlace)
    {
    }
};

} // namespace Sampler
