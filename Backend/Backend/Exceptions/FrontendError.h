// A failure of the user interface or the command server.

#pragma once

#include "Backend/Exceptions/Error.h"

namespace Sampler
{

/// `what()` is the message, the title and the place, one on each line.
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
