// An open file, which may be a part of an archive. Has a position where the next read begins.
#pragma once

#include "ByteSource.h"

#include <memory>
#include <vector>

namespace securefilesystem
{

/// Not thread-safe.
class FileReader
{
public:
    /// If `cacheBlocks` is true, keeps the block that was read last in memory, so that small reads don't have to read
    /// and decrypt it again.
    FileReader(std::shared_ptr<ByteSource> bytes, std::uint64_t sectionOffset, std::uint64_t sectionSize,
               bool cacheBlocks);

    std::uint64_t GetSize() const { return size; }
    std::uint64_t GetPosition() const { return position; }

    /// Returns false and doesn't move if the position is beyond the end of the file.
    bool Seek(std::uint64_t newPosition);

    /// Returns the number of bytes that were read, which is only smaller than `length` at the end of the file. Throws
    /// `FileAccessError` if the file can't be read.
    std::size_t Read(void* buffer, std::size_t length);

private:
    void ReadThroughBlock(void* buffer, std::size_t length);

    std::shared_ptr<ByteSource> source;
    std::uint64_t offset;
    std::uint64_t size;
    std::uint64_t position = 0;
    bool cachesBlocks;
    std::vector<std::uint8_t> block;
    std::uint64_t blockPosition = 0;
};

} // namespace securefilesystem
