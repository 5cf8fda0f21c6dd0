// A failure of the user interface or the command server.

#pragma once

#include "Backend/Exceptions/Error.h"

namespace Sampler
{

/// `what()` is the message, the title and the place of the throw, one on each line.
class FrontendError : public TracedError
{
public:
    FrontendError(const std::string& errorFile, std::uint32_t errorLine, const std::string& errorTitle,
                  const std::string& errorMessage, bool isFatalError = false)
        : TracedError(errorMessage + "\n" + errorTitle + "\nFile: \"" + errorFile +
                          "\" Line: " + std::to_string(errorLine),
                      errorFile, errorLine, errorTitle, errorMessage, isFatalError)
    {
    }
};

} // namespace Sampler
