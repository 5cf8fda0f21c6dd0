/*
 * Writes an archive from front to back: the content of each file, followed by a record with its
 * size and path. The writer owns a State, which holds the sink and the one file that may be open.
 * Proxies only refer to the State weakly, so they notice when it is gone. Bytes from a proxy or
 * from the writer itself take the same way through the State into the sink.
 */
#include "ArchiveWriter.h"

#include "ArchiveFormat.h"
#include "ArchivePath.h"

#include <limits>

namespace securefilesystem::archive
{

struct ArchiveWriter::FileProxy::File
{
    std::string path;
    std::uint64_t byteCount = 0;
};

class ArchiveWriter::State
{
public:
    explicit State(ByteSink& output) : sink(output) {}
    explicit State(std::ostream& output) : ownSink(std::make_unique<StreamSink>(output)), sink(*ownSink) {}
    ~State() { FinalizeQuietly(); }

    FileProxy::File& RequireOpenFile()
    {
        if (!openFile)
            throw ProxyDisconnectedError("No file is open in the archive.");
        return *openFile;
    }

    void Append(const void* bytes, std::size_t length)
    {
        auto& file = RequireOpenFile();
        sink.Write(bytes, length);
        file.byteCount += length;
    }

    void Finalize()
    {
        // Closes the file before anything is written. If a write throws, a later call, such as the
        // one in the destructor, doesn't write the record again.
        const auto file = std::move(openFile);
        if (!file)
            return;
        const FileSize size = file->byteCount;
        // Can't truncate, because StartFileInArchive() rejects paths of more than 65535 bytes.
        const PathLength pathLength = static_cast<std::uint16_t>(file->path.size());
        sink.Write(&size, sizeof size);
        sink.Write(file->path.data(), file->path.size());
        sink.Write(&pathLength, sizeof pathLength);
    }

    void FinalizeQuietly() noexcept
    {
        try
        {
            Finalize();
        }
        catch (const WriteError&)
        {
            // The sink remembers the failure, and `Finish` reports it.
        }
    }

    // Must be declared before `sink`, which is bound to this object if the output is a stream.
    // Otherwise null.
    std::unique_ptr<StreamSink> ownSink;
    ByteSink& sink;
    std::shared_ptr<FileProxy::File> openFile;
};

ArchiveWriter::FileProxy::FileProxy(std::weak_ptr<State> owner, std::shared_ptr<const File> openFile)
    : writer(std::move(owner)), file(std::move(openFile))
{
}

ArchiveWriter::FileProxy::~FileProxy()
{
    // Another file may be open by now, and this proxy must not complete that one. A proxy that was
    // moved from has an empty `writer` and does nothing.
    if (const auto owner = writer.lock(); owner && owner->openFile == file)
        owner->FinalizeQuietly();
}

void ArchiveWriter::FileProxy::Write(const void* bytes, std::size_t length)
{
    const auto owner = writer.lock();
    if (!owner || owner->openFile != file)
        throw ProxyDisconnectedError("This file is no longer open in the archive.");
    owner->Append(bytes, length);
}

// Also works after the writer is gone, because the proxy shares the ownership of this record.
std::uint64_t ArchiveWriter::FileProxy::GetByteCount() const
{
    return file->byteCount;
}

const std::string& ArchiveWriter::FileProxy::GetPath() const
{
    return file->path;
}

ArchiveWriter::ArchiveWriter(std::shared_ptr<State> newState, bool writeHeader) : state(std::move(newState))
{
    const Header header{archiveMagic, archiveVersion};
    if (writeHeader)
        state->sink.Write(&header, sizeof header);
}

ArchiveWriter ArchiveWriter::MakeFromOutputStream(std::ostream& output, bool writeHeader)
{
    return {std::make_shared<State>(output), writeHeader};
}

ArchiveWriter ArchiveWriter::MakeFromWriterClass(container::SecureFileWriteHelper& output, bool writeHeader)
{
    return {std::make_shared<State>(output), writeHeader};
}

ArchiveWriter::FileProxy ArchiveWriter::StartFileInArchive(const std::string& path)
{
    if (state->openFile)
        throw ProxyCreationError("Can't start " + path + " while " + state->openFile->path + " is open.");
    if (!isRelativePath(path))
        throw RelativePathError("A file in an archive needs a relative path, not \"" + path + "\".");
    if (path.size() > std::numeric_limits<std::uint16_t>::max())
        throw WriteError("The path is too long for an archive.");

    // Only reached after all checks, so a rejected path leaves no file open.
    state->openFile = std::make_shared<FileProxy::File>(FileProxy::File{path});
    return {state, state->openFile};
}

void ArchiveWriter::WriteToFileInArchive(const void* bytes, std::size_t length)
{
    state->Append(bytes, length);
}

void ArchiveWriter::FinalizeFileInArchive(std::uint64_t byteCount, const std::string& path)
{
    // Archives are read from the end to the start, so a wrong size would make all previous files unreadable.
    const auto& file = state->RequireOpenFile();
    // A mismatch leaves the file open, so the call can be repeated with the right values.
    if (file.byteCount != byteCount || file.path != path)
        throw WriteError("The size or the name doesn't match the file " + file.path + " that was written.");
    state->Finalize();
}

void ArchiveWriter::AddFile(const std::string& path, const void* bytes, std::size_t length)
{
    auto file = StartFileInArchive(path);
    file.Write(bytes, length);
    // Completes the file here rather than in the destructor of `file`, which would hide a write
    // error.
    FinalizeFileInArchive(length, path);
}

void ArchiveWriter::AddFile(const std::string& path, std::string_view bytes)
{
    AddFile(path, bytes.data(), bytes.size());
}

void ArchiveWriter::Finish()
{
    state->Finalize();
    state->sink.Finish();
}

} // namespace securefilesystem::archive
