// Thrown if a download can't be started, or if it fails. This isn't a fatal error: the player continues.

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
