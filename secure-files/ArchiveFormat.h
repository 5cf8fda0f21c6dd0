// The layout of an archive, for its reader and its writer. docs/containers.md describes it byte by byte.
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

/// Behind each file's data stand its size, its path and the path's length.
using FileSize = Big64;
using PathLength = Big16;
inline constexpr std::size_t fileOverhead = sizeof(FileSize) + sizeof(PathLength);

/// One record of an "INDEX" file. The name follows it.
struct IndexRecord
{
    Little64 offset;
    Little64 size;
    Little64 nameLength;
};

static_assert(sizeof(Header) == 8 && sizeof(IndexRecord) == 24);

} // namespace securefilesystem::archive
