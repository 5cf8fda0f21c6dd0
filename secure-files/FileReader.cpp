#include "FileReader.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace securefilesystem
{
namespace
{
constexpr std::uint64_t blockSize = 4096;
}

FileReader::FileReader(std::shared_ptr<ByteSource> bytes, std::uint64_t sectionOffset, std::uint64_t sectionSize,
                       bool cacheBlocks)
    : source(std::move(bytes)), offset(sectionOffset), size(sectionSize), cachesBlocks(cacheBlocks)
{
}

bool FileReader::Seek(std::uint64_t newPosition)
{
    if (newPosition > size)
        return false;
    position = newPosition;
    return true;
}

std::size_t FileReader::Read(void* buffer, std::size_t length)
{
    const auto count = std::min<std::uint64_t>(length, size - position);
    if (count == 0)
        return 0;

    // Only small reads use the cached block. The engine reads whole blocks and has its own cache.
    if (cachesBlocks && length < blockSize)
        ReadThroughBlock(buffer, count);
    else
        source->ReadAt(offset + position, buffer, count);
    position += count;
    return count;
}

void FileReader::ReadThroughBlock(void* buffer, std::size_t length)
{
    if (position < blockPosition || position + length > blockPosition + block.size())
    {
        // Use the memory of the old block again, but leave `block` empty until the new data is complete. Otherwise,
        // incomplete data could be used after an error.
        auto fresh = std::exchange(block, {});
        fresh.resize(std::min(blockSize, size - position));
        source->ReadAt(offset + position, fresh.data(), fresh.size());
        block = std::move(fresh);
        blockPosition = position;
    }
    std::memcpy(buffer, block.data() + (position - blockPosition), length);
}

} // namespace securefilesystem
