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

/// A failure of the search index.
class QvIndexDBError : public QvLibraryError
{
public:
    using QvLibraryError::QvLibraryError;
};

} // namespace Sampler
