// A file that was opened through `SecureFilesystem`, and the functions to read it. Thread-safe.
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

/// The file is closed by CloseFile(), or when the last handle is destroyed.
using FileHandle = std::shared_ptr<OpenedFile>;

/// Each function only locks its own file, so several files can be read at the same time. All functions except
/// CloseFile() throw `FileAccessError` if the handle is null or the file is closed.
struct FileOperations
{
    static std::uint64_t GetSize(const FileHandle& file);
    static std::uint64_t GetPosition(const FileHandle& file);

    /// Returns false if the position is beyond the end of the file.
    static bool Seek(const FileHandle& file, std::uint64_t position);

    /// Returns the number of bytes that were read, which is only smaller than `length` at the end of the file.
    static std::size_t Read(const FileHandle& file, void* buffer, std::size_t length);

    static void CloseFile(const FileHandle& file) noexcept;
};

} // namespace securefilesystem
