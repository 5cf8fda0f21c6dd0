// Unpacks downloaded archives.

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

/// Extracts all files, and overwrites existing files with the same names. Thread-safe. Blocks until all files are
/// extracted.
///
/// Throws `UnzipError` if something goes wrong or if a stop is requested, and `std::filesystem::filesystem_error` if a
/// folder can't be created. Files that were already extracted remain. But nothing is extracted at all if a name leads
/// out of the destination folder, or if the disk doesn't have enough free space. Only the archive's disk is checked, so
/// the destination folder should be on the same disk.
void unzip(const std::string& archivePath, const std::string& destinationFolder, std::stop_token stop = {});

} // namespace ZipUtils
} // namespace Sampler
