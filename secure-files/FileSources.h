// Reads files on disk. A file stays open until its `FileSource` is destroyed. So if another file is moved to the same
// path, the `FileSource` still reads the original file.
#pragma once

#include "ByteSource.h"

#include <compare>
#include <memory>
#include <string>

namespace securefilesystem
{

/// Distinguishes a file from an older one at the same path. The inode alone isn't enough, because a file that is
/// overwritten keeps its inode.
struct FileIdentity
{
    std::uint64_t device = 0;
    std::uint64_t inode = 0;
    std::uint64_t size = 0;
    std::int64_t modifiedSeconds = 0;
    std::int64_t modifiedNanoseconds = 0;

    auto operator<=>(const FileIdentity&) const = default;
};

class OpenStream;

/// The constructors of the subclasses throw `FileNotFoundError` if the path doesn't lead to a regular file, or if it
/// can't be opened.
class FileSource : public ByteSource
{
public:
    std::uint64_t GetSize() const override;
    void ReadAt(std::uint64_t offset, void* buffer, std::size_t length) override;
    const FileIdentity& GetIdentity() const;

protected:
    explicit FileSource(std::shared_ptr<const OpenStream> openStream);

private:
    std::shared_ptr<const OpenStream> stream;
};

/// All PooledFileReaders for the same file share one file descriptor. So thousands of samples from one archive need
/// only one descriptor. It is closed when the last of these readers is destroyed.
class PooledFileReader final : public FileSource
{
public:
    explicit PooledFileReader(const std::string& path, const std::string& sourceArgument = {});
};

} // namespace securefilesystem

namespace Sampler
{

/// Opens the file again for each object, unlike securefilesystem::PooledFileReader.
class QvMFStreamFileReader final : public securefilesystem::FileSource
{
public:
    explicit QvMFStreamFileReader(const std::string& path, const std::string& sourceArgument = {});
};

} // namespace Sampler
