// Lists the files in an archive. The list is created by reading through the archive, or loaded from an "INDEX" file.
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
    std::uint64_t offset = 0; ///< The position of the file's data in the archive.
    std::uint64_t size = 0;

    bool operator==(const ArchivedFileDescriptor&) const = default;
};

/// The keys are the paths of the files inside the archive, with slashes between folders.
using ArchiveIndex = std::map<std::string, ArchivedFileDescriptor, std::less<>>;

/// The name of the file in a ".qvmeta" archive that contains the index of the ".qvarc" archive beside it.
inline constexpr char indexFileName[] = "INDEX";

/// Creates the index by reading through the archive. If several files have the same path, only lists the last one.
/// Throws `FileAccessError` if this isn't an archive or if it is damaged.
ArchiveIndex ScanArchive(ByteSource& archive);

/// Creates the content of an "INDEX" file from the index.
std::string MakeIndexRecords(const ArchiveIndex& index);

/// Creates the index from the content of an "INDEX" file. Returns nothing if the records are damaged or belong to
/// another archive. Throws the same exceptions as ScanArchive().
std::optional<ArchiveIndex> TryParseArchiveIndex(std::string_view records, ByteSource& archive);

} // namespace securefilesystem::archive
