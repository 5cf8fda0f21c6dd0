#include "streaming/velmo_ogg_pages.h"

#include "streaming/velmo_little_endian.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace
{

constexpr std::string_view signature{"OggS\0", 5}; // The last byte is the version of the format.
constexpr uint32_t checksum_offset = 22;
/// The last byte of the header is the number of segments. The sizes of the segments come after the header.
constexpr uint32_t header_size = 27;

/// If a part of the file has at most this many bytes, reading all its pages is faster than a binary search.
constexpr uint64_t max_sequential_search_size = 16 * 1024;

bool has_right_checksum(velmo_ogg_file* file)
{
    const uint8_t* checksum = file->page_bytes.data + checksum_offset;
    const auto stored = velmo_load_little_endian<uint32_t>(checksum);
    ogg_page page = velmo_ogg_get_page(file);
    ogg_page_checksum_set(&page);
    return velmo_load_little_endian<uint32_t>(checksum) == stored;
}

velmo_result append_bytes(velmo_ogg_file* file, uint64_t page_start, uint32_t count)
{
    const uint32_t present = file->page_bytes.size;
    if (page_start + present + count > file->size)
        return velmo_error_invalidformat;
    if (!velmo_vector_resize(&file->page_bytes, present + count))
        return velmo_error_outofmemory;
    return velmo_reader_read_at(&file->reader, page_start + present, file->page_bytes.data + present, count)
               ? velmo_success
               : velmo_error_reading;
}

/// Moves `position` to the next place where a page may begin. Fails if there is none before `limit`.
velmo_result find_signature(velmo_ogg_file* file, uint64_t limit, uint64_t* position)
{
    char bytes[1024];
    while (*position < limit && *position + header_size <= file->size)
    {
        const uint64_t count = std::min<uint64_t>(sizeof bytes, file->size - *position);
        if (!velmo_reader_read_at(&file->reader, *position, bytes, count))
            return velmo_error_reading;
        const size_t offset = std::string_view(bytes, count).find(signature);
        *position += offset != std::string_view::npos ? offset : count - signature.size() + 1;
        if (offset != std::string_view::npos && *position < limit)
            return velmo_success;
    }
    return velmo_error_invalidformat;
}

/// Finds the first page that starts between the file positions `position` and `limit`, belongs to the stream, and has a
/// granule position (a position in the audio).
velmo_result find_next_page(velmo_ogg_file* file, uint64_t position, uint64_t limit, velmo_ogg_page* page)
{
    for (;;)
    {
        if (const velmo_result result = find_signature(file, limit, &position))
            return result;
        const velmo_result result = velmo_ogg_read_page(file, position, page);
        if (result == velmo_error_invalidformat)
            ++position;
        else if (result != velmo_success || (page->serial == file->serial && page->granule >= 0))
            return result;
        else
            position = page->end;
    }
}

/// Reads the pages that start between the file positions `position` and `limit`, one after the other. `page` receives
/// the last page whose granule position (a position in the audio) is at most `granule`.
velmo_result walk_pages(velmo_ogg_file* file, uint64_t position, uint64_t limit, int64_t granule, velmo_ogg_page* page)
{
    velmo_result outcome = velmo_error_invalidformat;
    for (velmo_ogg_page next;; position = next.end)
    {
        const velmo_result result = find_next_page(file, position, limit, &next);
        if (result == velmo_error_invalidformat || (result == velmo_success && next.granule > granule))
            return outcome;
        if (result != velmo_success)
            return result;
        *page = next;
        outcome = velmo_success;
    }
}

} // namespace

velmo_result velmo_ogg_read_page(velmo_ogg_file* file, uint64_t position, velmo_ogg_page* page)
{
    const velmo_vector<uint8_t>& bytes = file->page_bytes;
    velmo_vector_clear(&file->page_bytes);
    if (const velmo_result result = append_bytes(file, position, header_size))
        return result;
    if (std::memcmp(bytes.data, signature.data(), signature.size()) != 0)
        return velmo_error_invalidformat;
    if (const velmo_result result = append_bytes(file, position, bytes[header_size - 1]))
        return result;

    uint32_t body_size = 0;
    for (uint32_t i = header_size; i < bytes.size; ++i)
        body_size += bytes[i];
    if (const velmo_result result = append_bytes(file, position, body_size))
        return result;
    if (!has_right_checksum(file))
        return velmo_error_invalidformat;

    const ogg_page whole = velmo_ogg_get_page(file);
    *page = {.start = position,
             .end = position + bytes.size,
             .granule = ogg_page_granulepos(&whole),
             .serial = static_cast<uint32_t>(ogg_page_serialno(&whole))};
    return velmo_success;
}

ogg_page velmo_ogg_get_page(velmo_ogg_file* file)
{
    const velmo_vector<uint8_t>& bytes = file->page_bytes;
    const uint32_t body = header_size + bytes[header_size - 1];
    return {bytes.data, static_cast<long>(body), bytes.data + body, static_cast<long>(bytes.size - body)};
}

velmo_result velmo_ogg_find_page(velmo_ogg_file* file, uint64_t from, int64_t granule, velmo_ogg_page* page)
{
    // The page that we are looking for starts at or after `low`, and before `high`.
    uint64_t low = from;
    uint64_t high = file->size;
    while (high - low > max_sequential_search_size)
    {
        const uint64_t middle = low + (high - low) / 2;
        const velmo_result result = find_next_page(file, middle, high, page);
        if (result != velmo_success && result != velmo_error_invalidformat)
            return result;
        if (result == velmo_success && page->granule <= granule)
            low = page->start;
        else
            high = middle;
    }
    return walk_pages(file, low, high, granule, page);
}

velmo_result velmo_ogg_find_last_page(velmo_ogg_file* file, uint64_t from, velmo_ogg_page* page)
{
    velmo_result result = velmo_error_invalidformat;
    for (uint64_t limit = file->size; limit > from && result == velmo_error_invalidformat;)
    {
        const uint64_t start = limit - std::min(max_sequential_search_size, limit - from);
        result = walk_pages(file, start, limit, INT64_MAX, page);
        limit = start;
    }
    return result;
}
