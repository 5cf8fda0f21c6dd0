// Failures of operations on the player's files and folders.

#pragma once

#include "Backend/Exceptions/BackendError.h"

namespace Sampler
{

class QvFileError : public BackendError
{
public:
    using BackendError::BackendError;
};

/// A shared file was to be saved while another process owns the application data folder.
class QvReadonlyFileError : public QvFileError
{
public:
    using QvFileError::QvFileError;
};

} // namespace Sampler
