// Thrown if a file is damaged, or if it can't be saved or deleted.

#pragma once

#include "Backend/Exceptions/BackendError.h"

namespace Sampler
{

class QvFileError : public BackendError
{
public:
    using BackendError::BackendError;
};

/// Thrown if this process tries to save a shared file while another process has locked the shared files.
class QvReadonlyFileError : public QvFileError
{
public:
    using QvFileError::QvFileError;
};

} // namespace Sampler
