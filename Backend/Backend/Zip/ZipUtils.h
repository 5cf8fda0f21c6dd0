// Unpacks downloaded content.

#pragma once

#include "Backend/Exceptions/BackendError.h"

#include <stop_token>
#include <string>

namespace Sampler
{

class UnzipError : public BackendError
{
public:
    using BackendError::BackendError;
};

namespace ZipUtils
{

/// Extracts every entry, overwriting files of the same name. An archive with a name that leads out of the folder, or
/// one that is larger than the room beside it, is refused before anything is created; after any other failure what was
/// written stays. Throws `UnzipError`, or `std::filesystem::filesystem_error` for a folder that can't be made. Any
/// thread; blocks until it is done. Being stopped is a failure like any other.
void unzip(const std::string& archivePath, const std::string& destinationFolder, std::stop_token stop = {});

} // namespace ZipUtils
} // namespace Sampler
