// A file opened through the secure file system, and what can be done with it. Any thread.
#pragma once

#include "FileReader.h"
#include "SpinningMutex.h"

#include <optional>

namespace securefilesystem
{

struct OpenedFile
{
    explicit OpenedFile(FileReader fileReader) : reader(std::move(fileReader)) {}

    threading::SpinningMutex lock{10};
    std::optional<FileReader> reader; ///< Empty once the file is closed.
};

/// The file closes with `CloseFile` or with its last handle.
using FileHandle = std::shared_ptr<OpenedFile>;

/// Each takes the file's own lock and no other. All but `CloseFile` throw FileAccessError for a null or closed handle.
struct FileOperations
{
    static std::uint64_t GetSize(const FileHandle& file);
    static std::uint64_t GetPosition(const FileHandle& file);

    /// False for a position beyond the size.
    static bool Seek(const FileHandle& file, std::uint64_t position);

    /// Fewer bytes than asked only at the end.
    static std::size_t Read(const FileHandle& file, void* buffer, std::size_t length);

    static void CloseFile(const FileHandle& file) noexcept;
};

} // namespace securefilesystem
