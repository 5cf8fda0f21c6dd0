// Thrown if the downloader or one of its stages fails. This is never a fatal error.

#pragma once

#include "Backend/Exceptions/BackendError.h"

#include <source_location>

namespace Sampler
{

class QvDownloadError : public BackendError
{
public:
    explicit QvDownloadError(const std::string& errorMessage,
                             std::source_location place = std::source_location::current())
        : BackendError("The content could not be downloaded", errorMessage, false, place)
    {
    }
};

} // namespace Sampler
