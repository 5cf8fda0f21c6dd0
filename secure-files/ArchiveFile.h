// A new archive on the disk, plain or in a container. One thread at a time.
#pragma once

#include "ArchiveWriter.h"

#include <filesystem>
#include <fstream>

namespace securefilesystem
{

/// Every operation throws WriteError when the file can't be written.
class ArchiveFile
{
public:
    /// Creates or empties the file, and makes its folder if that is missing. With a key, which is not kept, the archive
    /// is the content of a container.
    explicit ArchiveFile(const std::filesystem::path& filePath, ByteView privateKey = {});

    void AddFile(const std::string& pathInside, std::string_view bytes) { writer.AddFile(pathInside, bytes); }

    /// Completes and closes the file. The destructor does as much, but can't tell of a full disk.
    void Finish();

private:
    const std::filesystem::path path;
    std::ofstream stream;
    const std::unique_ptr<container::SecureFileWriteHelper> sealed;
    archive::ArchiveWriter writer;
};

} // namespace securefilesystem
