#include "streaming/velmo_ogg_pages.h"

#include "streaming/velmo_little_endian.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace
{

constexpr std::string_view signature{"OggS\0", 5}; // With the version.
constexpr uint32_t granule_offset = 6;
constexpr uint32_t serial_offset = 14;
constexpr uint32_t checksum_offset = 22;
constexpr uint32_t header_size = 27; ///< Its last byte counts the segments, whose sizes follow.

/// A stretch of a few pages, which is quicker walked than halved.
constexpr uint64_t walking_distance = 16 * 1024;

constexpr auto checksum_table = []
{
    std::array<uint32_t, 256> table{};
    for (uint32_t byte = 0; byte < 256; ++byte)
    {
        table[byte] = byte << 24;
        for (int bit = 0; bit < 8; ++bit)
            table[byte] = table[byte] << 1 ^ (table[byte] >> 31 ? 0x04C11DB7 : 0);
    }
    return table;
}();

/// The checksum's own field counts as zeros.
uint32_t checksum_of(std::span<const uint8_t> page)
{
    uint32_t checksum = 0;
    for (size_t i = 0; i < page.size(); ++i)
        checksum = checksum << 8 ^ checksum_table[checksum >> 24 ^ (i - checksum_offset < 4 ? 0 : page[i])];
    return checksum;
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

/// Moves `position` to the next signature that starts before `limit`.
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

/// The stream's first page with a granule position that starts between the two positions.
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

/// Walks the pages that start between the two positions, up to the last with at most that granule position.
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
    uint32_t packet_ends = 0;
    for (uint32_t i = header_size; i < bytes.size; ++i)
    {
        body_size += bytes[i];
        packet_ends += bytes[i] < 255;
    }
    if (const velmo_result result = append_bytes(file, position, body_size))
        return result;
    if (checksum_of(bytes) != velmo_load_little_endian<uint32_t>(bytes.data + checksum_offset))
        return velmo_error_invalidformat;

    *page = {.start = position,
             .end = position + bytes.size,
             .granule = static_cast<int64_t>(velmo_load_little_endian<uint64_t>(bytes.data + granule_offset)),
             .packet_ends = packet_ends,
             .serial = velmo_load_little_endian<uint32_t>(bytes.data + serial_offset)};
    return velmo_success;
}

velmo_result velmo_ogg_find_page(velmo_ogg_file* file, uint64_t from, int64_t granule, velmo_ogg_page* page)
{
    // The page starts at or after `low` and before `high`.
    uint64_t low = from;
    uint64_t high = file->size;
    while (high - low > walking_distance)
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
        const uint64_t start = limit - std::min(walking_distance, limit - from);
        result = walk_pages(file, start, limit, INT64_MAX, page);
        limit = start;
    }
    return result;
}

std::span<const uint8_t> velmo_ogg_get_packet(const velmo_ogg_file* file, uint32_t index)
{
    const std::span segments(file->page_bytes.data + header_size, file->page_bytes[header_size - 1]);
    size_t skipped = 0;
    size_t size = 0;
    for (const uint8_t segment : segments)
    {
        (index == 0 ? size : skipped) += segment;
        if (segment < 255 && index-- == 0)
            break;
    }
    return {segments.data() + segments.size() + skipped, size};
}

void velmo_ogg_seal_page(std::span<uint8_t> page)
{
    const uint32_t checksum = checksum_of(page);
    for (uint32_t i = 0; i < 4; ++i)
        page[checksum_offset + i] = static_cast<uint8_t>(checksum >> 8 * i);
}

std::array<uint8_t, 36> velmo_ogg_make_blank_page()
{
    std::array<uint8_t, 36> page{};
    std::ranges::copy(signature, page.begin());
    std::fill_n(page.begin() + granule_offset, 8, 0xFF);
    page[header_size - 1] = 1;
    velmo_ogg_seal_page({page.data(), header_size + 1});
    return page;
}
