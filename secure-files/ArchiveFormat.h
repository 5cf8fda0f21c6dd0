// The structures in an archive. docs/containers.md describes the format byte by byte.
#pragma once

#include "ByteOrder.h"

#include <array>
#include <cstddef>
#include <cstdint>

namespace securefilesystem::archive
{

inline constexpr std::array<char, 4> archiveMagic{'Z', 'R', 'D', 'A'};
inline constexpr std::uint32_t archiveVersion = 1;

struct Header
{
    std::array<char, 4> magic;
    Big32 version;
};

/// The data of each file is followed by its size, its path, and the length of the path.
using FileSize = Big64;
using PathLength = Big16;
inline constexpr std::size_t fileOverhead = sizeof(FileSize) + sizeof(PathLength);

/// A record in an "INDEX" file. It is followed by the name of the archived file.
struct IndexRecord
{
    Little64 offset;
    Little64 size;
    Little64 nameLength;
};

static_assert(sizeof(Header) == 8 && sizeof(IndexRecord) == 24);

} // namespace securefilesystem::archive
