// One file as its user sees it: a section of a byte source, and a position in it.
#pragma once

#include "ByteSource.h"

#include <memory>
#include <vector>

namespace securefilesystem
{

/// One thread at a time.
class FileReader
{
public:
    /// With `cacheBlocks`, small reads are served from the block that was last read and decrypted.
    FileReader(std::shared_ptr<ByteSource> bytes, std::uint64_t sectionOffset, std::uint64_t sectionSize,
               bool cacheBlocks);

    std::uint64_t GetSize() const { return size; }
    std::uint64_t GetPosition() const { return position; }

    /// False, without moving, for a position beyond the size.
    bool Seek(std::uint64_t newPosition);

    /// Fewer bytes than asked only at the end. Throws FileAccessError.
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
