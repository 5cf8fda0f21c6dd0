// Writes an archive (docs/containers.md), plain or into a container, one file after another. One thread at a time.
#pragma once

#include "SecureFileWriteHelper.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace securefilesystem::archive
{

/// Every operation throws WriteError when the output fails.
class ArchiveWriter
{
    class State;

public:
    /// Stands for one file while it is open, and finalises it when it goes. May outlive its writer.
    class FileProxy
    {
    public:
        FileProxy(FileProxy&&) noexcept = default;
        ~FileProxy();

        /// Throws ProxyDisconnectedError once the file has been finalised.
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

    /// A plain archive. The stream must outlive the writer.
    static ArchiveWriter MakeFromOutputStream(std::ostream& output, bool writeHeader);

    /// An archive as the content of a container. The container's writer must outlive this one.
    static ArchiveWriter MakeFromWriterClass(container::SecureFileWriteHelper& output, bool writeHeader);

    /// Throws ProxyCreationError while another file is open, RelativePathError for an absolute or empty path.
    [[nodiscard]] FileProxy StartFileInArchive(const std::string& path);

    /// Appends to the open file; ProxyDisconnectedError when there is none.
    void WriteToFileInArchive(const void* bytes, std::size_t length);

    /// Closes the open file. Count and path must be that file's.
    void FinalizeFileInArchive(std::uint64_t byteCount, const std::string& path);

    /// Start, write and finalise in one.
    void AddFile(const std::string& path, const void* bytes, std::size_t length);
    void AddFile(const std::string& path, std::string_view bytes);

    /// Finalises a file still open, completes the container if there is one, and flushes. The destructors do as much
    /// for an archive that nobody finished, but can't tell of a full disk.
    void Finish();

private:
    ArchiveWriter(std::shared_ptr<State> newState, bool writeHeader);

    std::shared_ptr<State> state;
};

} // namespace securefilesystem::archive
