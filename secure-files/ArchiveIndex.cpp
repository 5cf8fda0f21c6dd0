#include "ArchiveIndex.h"

#include "ArchiveFormat.h"
#include "ArchivePath.h"
#include "SecureFileErrors.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace securefilesystem::archive
{
namespace
{

struct Entry
{
    std::string path;
    ArchivedFileDescriptor data;

    bool operator==(const Entry&) const = default;
};

void require(bool condition)
{
    if (!condition)
        throw FileAccessError("The archive is incomplete or damaged.");
}

void requireHeader(ByteSource& archive)
{
    const auto header = archive.GetSize() < sizeof(Header) ? Header{} : archive.ReadValue<Header>(0);
    if (header.magic != archiveMagic)
        throw FileAccessError("The file is not an archive.");
    if (header.version != archiveVersion)
        throw FileAccessError("The archive has an unknown version.");
}

/// Reads a file's size and path, which end at `end`. They come after the data of the file, so archives are read from
/// the end to the start.
Entry readEntryBefore(ByteSource& archive, std::uint64_t end)
{
    require(end >= sizeof(Header) + fileOverhead);
    const std::uint64_t room = end - sizeof(Header) - fileOverhead;
    const std::size_t pathLength = archive.ReadValue<PathLength>(end - sizeof(PathLength));
    require(pathLength > 0 && pathLength <= room);

    const auto dataEnd = end - fileOverhead - pathLength;
    std::string sizeAndPath(sizeof(FileSize) + pathLength, '\0');
    archive.ReadAt(dataEnd, sizeAndPath.data(), sizeAndPath.size());
    FileSize size;
    std::memcpy(size.data(), sizeAndPath.data(), sizeof size);
    require(size <= room - pathLength);
    return {withSlashes(std::string_view(sizeAndPath).substr(sizeof size)), {dataEnd - size, size}};
}

std::optional<std::vector<Entry>> parseRecords(std::string_view records)
{
    std::vector<Entry> entries;
    while (records.size() >= sizeof(IndexRecord))
    {
        IndexRecord record;
        std::memcpy(&record, records.data(), sizeof record);
        records.remove_prefix(sizeof record);
        if (record.nameLength > records.size())
            return std::nullopt;
        entries.push_back({std::string(records.substr(0, record.nameLength)), {record.offset, record.size}});
        records.remove_prefix(record.nameLength);
    }
    return records.empty() ? std::optional(std::move(entries)) : std::nullopt;
}

/// Returns true if the index belongs to this archive. To save time, this function doesn't read the whole archive. It
/// checks that the files in the index fill the archive without gaps, and that the archive really ends with the last of
/// these files.
bool describes(const ArchiveIndex& index, ByteSource& archive)
{
    std::vector<const ArchiveIndex::value_type*> byOffset;
    byOffset.reserve(index.size());
    for (const auto& file : index)
        byOffset.push_back(&file);
    std::ranges::sort(byOffset, {}, [](const auto* file) { return file->second.offset; });

    std::uint64_t next = sizeof(Header);
    for (const auto* file : byOffset)
    {
        if (file->second.offset != next || file->second.size > archive.GetSize())
            return false;
        next += file->second.size + fileOverhead + file->first.size();
        if (next > archive.GetSize())
            return false;
    }
    return next == archive.GetSize() &&
           (index.empty() || readEntryBefore(archive, next) == Entry{byOffset.back()->first, byOffset.back()->second});
}

} // namespace

ArchiveIndex ScanArchive(ByteSource& archive)
{
    requireHeader(archive);
    ArchiveIndex index;
    for (auto end = archive.GetSize(); end > sizeof(Header);)
    {
        auto entry = readEntryBefore(archive, end);
        end = entry.data.offset;
        index.emplace(std::move(entry.path), entry.data);
    }
    return index;
}

std::string MakeIndexRecords(const ArchiveIndex& index)
{
    std::string records;
    for (const auto& [path, data] : index)
    {
        const auto name = std::string_view(path).substr(path.rfind('/') + 1);
        const IndexRecord record{data.offset, data.size, name.size()};
        records.append(reinterpret_cast<const char*>(&record), sizeof record).append(name);
    }
    return records;
}

std::optional<ArchiveIndex> TryParseArchiveIndex(std::string_view records, ByteSource& archive)
{
    requireHeader(archive);
    auto entries = parseRecords(records);
    if (!entries)
        return std::nullopt;

    ArchiveIndex index;
    for (auto& entry : *entries)
        index.emplace_hint(index.end(), std::move(entry.path), entry.data);
    return describes(index, archive) ? std::optional(std::move(index)) : std::nullopt;
}

} // namespace securefilesystem::archive
