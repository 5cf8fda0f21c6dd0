#include "streaming/velmo_zip_reader.h"

#include "streaming/velmo_little_endian.h"

#include <algorithm>
#include <span>

namespace
{

using bytes = std::span<const uint8_t>;

/// A type of record in ZIP files. Each record begins with a signature. `size` is the length of its fixed part, without
/// the texts that follow.
struct record_kind
{
    uint32_t signature;
    uint32_t size;
};

constexpr record_kind local_header{0x04034B50, 30};
constexpr record_kind directory_header{0x02014B50, 46};
constexpr record_kind end_record{0x06054B50, 22};
constexpr record_kind zip64_end_record{0x06064B50, 56};
constexpr record_kind zip64_locator{0x07064B50, 20};

constexpr uint16_t zip64_field_id = 1;
constexpr uint16_t encrypted_flag = 1;
constexpr uint32_t longest_comment = UINT16_MAX;

constexpr velmo_result damaged = velmo_error_unknown;

struct directory_extent
{
    uint64_t offset;
    uint64_t size;
    uint64_t entry_count;
};

template <typename T>
T load(bytes record, size_t offset)
{
    return velmo_load_little_endian<T>(record.data() + offset);
}

bool begins_with(bytes record, record_kind kind)
{
    return record.size() >= kind.size && load<uint32_t>(record, 0) == kind.signature;
}

bool lies_within(uint64_t offset, uint64_t size, uint64_t total)
{
    return offset <= total && size <= total - offset;
}

velmo_result read_bytes(const velmo_reader* archive, uint64_t offset, uint64_t size, velmo_vector<uint8_t>* buffer)
{
    if (!lies_within(offset, size, velmo_reader_get_size(archive)))
        return damaged;
    if (!velmo_vector_reserve(buffer, size))
        return velmo_error_outofmemory;
    buffer->size = static_cast<uint32_t>(size);
    return velmo_reader_read_at(archive, offset, buffer->data, size) ? velmo_success : velmo_error_reading;
}

velmo_result read_zip64_extent(const velmo_reader* archive, uint64_t offset, velmo_vector<uint8_t>* buffer,
                               directory_extent* extent)
{
    if (const velmo_result result = read_bytes(archive, offset, zip64_end_record.size, buffer))
        return result;
    const bytes record = *buffer;
    if (!begins_with(record, zip64_end_record))
        return damaged;
    *extent = {load<uint64_t>(record, 48), load<uint64_t>(record, 40), load<uint64_t>(record, 32)};
    return velmo_success;
}

velmo_result find_directory(const velmo_reader* archive, velmo_vector<uint8_t>* buffer, directory_extent* extent)
{
    const uint64_t size = velmo_reader_get_size(archive);
    const uint64_t tail_size = std::min<uint64_t>(size, zip64_locator.size + end_record.size + longest_comment);
    if (const velmo_result result = read_bytes(archive, size - tail_size, tail_size, buffer))
        return result;

    // Search backwards for the end record, which says where the list of files is. Only the comment of the archive can
    // follow this record. If there is a ZIP64 locator before the record, the archive uses the ZIP64 format.
    const bytes tail = *buffer;
    for (size_t start = tail.size(); start-- > 0;)
    {
        const bytes record = tail.subspan(start);
        if (!begins_with(record, end_record) || end_record.size + load<uint16_t>(record, 20) > record.size())
            continue;
        if (start >= zip64_locator.size)
            if (const bytes locator = tail.subspan(start - zip64_locator.size); begins_with(locator, zip64_locator))
                return read_zip64_extent(archive, load<uint64_t>(locator, 8), buffer, extent);
        *extent = {load<uint32_t>(record, 16), load<uint32_t>(record, 12), load<uint16_t>(record, 10)};
        return velmo_success;
    }
    return velmo_error_unknownformat;
}

/// Returns the ZIP64 field, which contains the sizes and positions that need 64 bits. Returns an empty span if this
/// field doesn't exist.
bytes find_zip64_field(bytes extra)
{
    while (extra.size() >= 4)
    {
        const bytes field = extra.subspan(4, std::min<size_t>(load<uint16_t>(extra, 2), extra.size() - 4));
        if (load<uint16_t>(extra, 0) == zip64_field_id)
            return field;
        extra = extra.subspan(4 + field.size());
    }
    return {};
}

bool parse_entry(bytes header, bytes extra, velmo_zip_entry* entry)
{
    uint64_t original_size = load<uint32_t>(header, 24);
    *entry = {.header_offset = load<uint32_t>(header, 42),
              .size = load<uint32_t>(header, 20),
              .is_stored = load<uint16_t>(header, 10) == 0 && !(load<uint16_t>(header, 8) & encrypted_flag)};

    // The ZIP64 field contains only those values that need more than 32 bits. They are in the same order as in this
    // loop.
    bytes field = find_zip64_field(extra);
    for (uint64_t* value : {&original_size, &entry->size, &entry->header_offset})
    {
        if (*value != UINT32_MAX)
            continue;
        if (field.size() < sizeof(uint64_t))
            return false;
        *value = load<uint64_t>(field, 0);
        field = field.subspan(sizeof(uint64_t));
    }
    return true;
}

/// Adds the first file in `directory` to `zip`, and moves `directory` to the next file. `zip->entries` and `zip->names`
/// already have enough memory for all files. So their elements never move, and `zip->entries_by_name` can contain
/// pointers to them.
velmo_result add_entry(velmo_zip_reader* zip, bytes* directory)
{
    const bytes header = *directory;
    if (!begins_with(header, directory_header))
        return damaged;
    const uint32_t name_size = load<uint16_t>(header, 28);
    const uint32_t extra_size = load<uint16_t>(header, 30);
    const uint32_t size = directory_header.size + name_size + extra_size + load<uint16_t>(header, 32);
    velmo_zip_entry* entry = zip->entries.end();
    if (size > header.size() ||
        !parse_entry(header, header.subspan(directory_header.size + name_size, extra_size), entry))
        return damaged;

    char* name = zip->names.end();
    *std::copy_n(header.begin() + directory_header.size, name_size, name) = '\0';
    zip->names.size += name_size + 1;
    ++zip->entries.size;
    *directory = header.subspan(size);

    // If two files have the same name, use the first one.
    const bool is_indexed =
        HashTableContainsKey(&zip->entries_by_name, name) || HashTablePut(&zip->entries_by_name, name, entry) == 0;
    return is_indexed ? velmo_success : velmo_error_outofmemory;
}

velmo_result read_directory(velmo_zip_reader* zip, const velmo_reader* archive, velmo_vector<uint8_t>* buffer)
{
    directory_extent extent;
    if (const velmo_result result = find_directory(archive, buffer, &extent))
        return result;
    if (extent.entry_count > extent.size / directory_header.size)
        return damaged;
    if (const velmo_result result = read_bytes(archive, extent.offset, extent.size, buffer))
        return result;

    if (!velmo_vector_reserve(&zip->entries, extent.entry_count) || !velmo_vector_reserve(&zip->names, extent.size) ||
        !HashTableCreate(&zip->entries_by_name, buffer->memory_functions, static_cast<int64_t>(extent.entry_count),
                         false))
        return velmo_error_outofmemory;
    HashTableUseStringKeys(&zip->entries_by_name);

    for (bytes directory = *buffer; zip->entries.size < extent.entry_count;)
        if (const velmo_result result = add_entry(zip, &directory))
            return result;
    return velmo_success;
}

} // namespace

velmo_result velmo_zip_reader_initialize(velmo_zip_reader* zip, const velmo_reader* archive,
                                         const velmo_memory_functions* memory)
{
    *zip = {};
    velmo_vector_initialize(&zip->entries, memory);
    velmo_vector_initialize(&zip->names, memory);

    velmo_vector<uint8_t> buffer;
    velmo_vector_initialize(&buffer, memory);
    const velmo_result result = read_directory(zip, archive, &buffer);
    velmo_vector_destroy(&buffer);
    if (result != velmo_success)
        velmo_zip_reader_destroy(zip);
    return result;
}

void velmo_zip_reader_destroy(velmo_zip_reader* zip)
{
    HashTableDestroy(&zip->entries_by_name);
    velmo_vector_destroy(&zip->entries);
    velmo_vector_destroy(&zip->names);
    *zip = {};
}

velmo_result velmo_zip_reader_find_data_offset_for_file(const velmo_zip_reader* zip, const velmo_reader* archive,
                                                        const char* path, uint64_t* offset, uint64_t* size)
{
    const auto* entry = static_cast<const velmo_zip_entry*>(HashTableGet(&zip->entries_by_name, path));
    if (!entry)
        return velmo_error_filenotfound;
    if (!entry->is_stored)
        return velmo_error_unsupportedcompressionmethod;

    uint8_t header[local_header.size];
    if (!velmo_reader_read_at(archive, entry->header_offset, header, sizeof header))
        return velmo_error_reading;
    if (!begins_with(header, local_header))
        return damaged;

    // This header contains the name and the extra fields of the file a second time. They can have other lengths than in
    // the list of files, so read the lengths from here.
    *offset = entry->header_offset + local_header.size + load<uint16_t>(header, 26) + load<uint16_t>(header, 28);
    *size = entry->size;
    return lies_within(*offset, *size, velmo_reader_get_size(archive)) ? velmo_success : velmo_error_reading;
}
