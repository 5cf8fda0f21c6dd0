// A failure of the library or of an import into it.

#pragma once

#include "Backend/Exceptions/BackendError.h"

namespace Sampler
{

class QvLibraryError : public BackendError
{
public:
    using BackendError::BackendError;
};

} // namespace Sampler
