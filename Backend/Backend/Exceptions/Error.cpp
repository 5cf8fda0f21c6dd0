#include "Backend/Exceptions/Error.h"

#include "Backend/Exceptions/ExceptionUtils.h"

namespace Sampler
{

TracedError::TracedError(const std::string& what, const std::string& errorFile, std::uint32_t errorLine,
                         const std::string& errorTitle, const std::string& errorMessage, bool isFatalError)
    : Error(what, isFatalError),
      sourceFile(errorFile),
      line(errorLine),
      title(errorTitle),
      message(errorMessage),
      stackTrace(ExceptionUtils::getCurrentStackTrace())
{
}

} // namespace Sampler
