// The exceptions that the library and its search index throw.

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
