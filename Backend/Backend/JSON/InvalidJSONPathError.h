// Thrown when a JSON document lacks a node that the caller requires.

#pragma once

#include "Backend/Exceptions/BackendError.h"

namespace Sampler
{

class InvalidJSONPathError : public BackendError
{
public:
    explicit InvalidJSONPathError(const std::string& errorMessage,
                                  std::source_location errorPlace = std::source_location::current())
        : BackendError("InvalidJSONPathError - the given JSON path is invalid.", errorMessage, false, errorPlace)
    {
    }
};

} // namespace Sampler
