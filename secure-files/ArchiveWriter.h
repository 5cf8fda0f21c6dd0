// Writes an archive, optionally into a container. docs/containers.md describes the format. Only one file can be written
// at a time. Not thread-safe.
#pragma once

#include "SecureFileWriteHelper.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace securefilesystem::archive
{

/// All functions throw `WriteError` if the output fails.
class ArchiveWriter
{
    class State;

public:
    /// Represents a file while it is being written. The destructor completes the file. May outlive the writer.
    class FileProxy
    {
    public:
        FileProxy(FileProxy&&) noexcept = default;
        ~FileProxy();

        /// Throws `ProxyDisconnectedError` if the writer has already completed the file, for example in Finish().
        void Write(const void* bytes, std::size_t length);
        std::uint64_t GetByteCount() const;
        const std::string& GetPath() const;

    private:
        friend class ArchiveWriter;
        struct File;

        FileProxy(std::weak_ptr<State> owner, std::shared_ptr<const File> openFile);

        std::weak_ptr<State> writer;
        std::shared_ptr<const File> file;
    };

    ArchiveWriter(ArchiveWriter&&) noexcept = default;

    /// Creates a writer for a plain archive. The stream must outlive the writer.
    static ArchiveWriter MakeFromOutputStream(std::ostream& output, bool writeHeader);

    /// Creates a writer that writes the archive into a container. `output` must outlive the writer.
    static ArchiveWriter MakeFromWriterClass(container::SecureFileWriteHelper& output, bool writeHeader);

    /// Throws `ProxyCreationError` if another file is still open, and `RelativePathError` if the path is absolute or
    /// empty.
    [[nodiscard]] FileProxy StartFileInArchive(const std::string& path);

    /// Adds bytes to the open file. Throws `ProxyDisconnectedError` if no file is open.
    void WriteToFileInArchive(const void* bytes, std::size_t length);

    /// Completes the open file. Throws `WriteError` if `byteCount` or `path` doesn't match this file.
    void FinalizeFileInArchive(std::uint64_t byteCount, const std::string& path);

    /// These two functions throw the same exceptions as StartFileInArchive(), for example if another file is still
    /// open.
    void AddFile(const std::string& path, const void* bytes, std::size_t length);
    void AddFile(const std::string& path, std::string_view bytes);

    /// Completes the open file and the container, and flushes the output. If you don't call this, the destructors do
    /// it, but they can't report errors, such as a full disk.
    void Finish();

private:
    ArchiveWriter(std::shared_ptr<State> newState, bool writeHeader);

    std::shared_ptr<State> state;
};

} // namespace securefilesystem::archive
