// Thrown when a JSON document lacks a node that the caller requires.

#pragma once

#include "Backend/Exceptions/BackendError.h"

namespace Sampler
{

class InvalidJSONPathError : public BackendError
{
public:
    InvalidJSONPathError(std::uint32_t errorLine, const std::string& errorMessage)
        : BackendError("Sampler/Backend/Source/Backend/JSON/JSONNode", errorLine,
                       "InvalidJSONPathError - the given JSON path is invalid.", errorMessage)
    {
    }
};

} // namespace Sampler
