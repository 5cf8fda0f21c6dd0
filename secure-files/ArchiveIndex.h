// Where the files of an archive lie: found by walking the archive, or read from the "INDEX" that was made of it.
#pragma once

#include "ByteSource.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace securefilesystem::archive
{

struct ArchivedFileDescriptor
{
    std::uint64_t offset = 0; ///< Of the file's data, counted from the start of the archive.
    std::uint64_t size = 0;

    bool operator==(const ArchivedFileDescriptor&) const = default;
};

/// By path inside the archive, with "/" between folders.
using ArchiveIndex = std::map<std::string, ArchivedFileDescriptor, std::less<>>;

/// The file at the top level of a ".qvmeta" that describes the ".qvarc" beside it.
inline constexpr char indexFileName[] = "INDEX";

/// Throws FileAccessError for a foreign or damaged archive. Of two files with one path the later counts.
ArchiveIndex ScanArchive(ByteSource& archive);

/// The content of an "INDEX" file.
std::string MakeIndexRecords(const ArchiveIndex& index);

/// Nothing when the records are damaged or describe another archive than this one. Throws like `ScanArchive`.
std::optional<ArchiveIndex> TryParseArchiveIndex(std::string_view records, ByteSource& archive);

} // namespace securefilesystem::archive
