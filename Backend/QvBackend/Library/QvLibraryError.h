// Thrown if something is wrong in the library, or if a file can't be imported.

#pragma once

#include "Backend/Exceptions/BackendError.h"

namespace Sampler
{

class QvLibraryError : public BackendError
{
public:
    using BackendError::BackendError;
};

/// Thrown if the search index can't be read or written.
class QvIndexDBError : public QvLibraryError
{
public:
    using QvLibraryError::QvLibraryError;
};

} // namespace Sampler
