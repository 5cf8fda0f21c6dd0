// Files on disk as byte sources. A source goes on reading the file that it opened, whatever is later put at its path.
#pragma once

#include "ByteSource.h"

#include <compare>
#include <memory>
#include <string>

namespace securefilesystem
{

/// Tells a file from a later one at the same path. Size and time count because rewriting in place keeps the inode.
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

/// The constructors of its subclasses throw FileNotFoundError unless a regular file can be opened at the path.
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

/// Reads through the process-wide pool of open streams: the thousands of open samples of one archive share one file
/// descriptor, which closes with the last of them.
class PooledFileReader final : public FileSource
{
public:
    explicit PooledFileReader(const std::string& path, const std::string& sourceArgument = {});
};

} // namespace securefilesystem

namespace Sampler
{

/// Opens the file for itself alone.
class QvMFStreamFileReader final : public securefilesystem::FileSource
{
public:
    explicit QvMFStreamFileReader(const std::string& path, const std::string& sourceArgument = {});
};

} // namespace Sampler
