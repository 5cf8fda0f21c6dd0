// Creates an archive on disk, optionally in an encrypted container. Not thread-safe.
#pragma once

#include "ArchiveWriter.h"

#include <filesystem>
#include <fstream>

namespace securefilesystem
{

/// All functions throw `WriteError` if the file can't be written.
class ArchiveFile
{
public:
    /// Creates the file, and its folder if necessary. Replaces an existing file. If `privateKey` isn't empty, the
    /// archive is written into an encrypted container. The object doesn't need the key after the constructor.
    explicit ArchiveFile(const std::filesystem::path& filePath, ByteView privateKey = {});

    void AddFile(const std::string& pathInside, std::string_view bytes) { writer.AddFile(pathInside, bytes); }

    /// Completes and closes the file. The destructor does this too, but it can't report errors, such as a full disk.
    void Finish();

private:
    const std::filesystem::path path;
    std::ofstream stream;
    const std::unique_ptr<container::SecureFileWriteHelper> sealed;
    archive::ArchiveWriter writer;
};

} // namespace securefilesystem
