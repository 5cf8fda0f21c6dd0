// The index with which the player finds the regions for a key and a velocity. Neighbouring velocities belong to the
// same band if no region begins or ends between them. For each key, the index has one cell per band. So a patch with
// five velocity layers needs five cells for each key, and not 128.
#include "sfz/velmo_sfz_region.h"

#include <algorithm>
#include <numeric>

namespace
{

constexpr uint32_t midi_values = 128;

// These two numbers limit the size of the index, which lists the regions for each key and each band of velocities. If a
// patch has many bands, a region with a large range of velocities is listed many times. To stay below the limit,
// neighbouring bands are joined.
constexpr uint64_t entries_always_allowed = 65536;
constexpr uint64_t entries_allowed_per_region = 16;

/// The cells of the index that contain a region. They form a rectangle, because the index is a table of keys and bands.
/// `end_key` and `end_band` are the first key and the first band after this rectangle.
struct footprint
{
    bool note_off;
    uint32_t first_key;
    uint32_t end_key;
    uint32_t first_band;
    uint32_t end_band;
};

footprint footprint_of(const velmo_sfz_region_table* table, const velmo_sfz_region& region)
{
    if (region.keys.high < std::max<int8_t>(region.keys.low, 0) || region.velocities.high < region.velocities.low)
        return {};

    return {velmo_sfz_region_is_release(region), static_cast<uint32_t>(std::max<int8_t>(region.keys.low, 0)),
            region.keys.high + 1u, table->velocity_bands[region.velocities.low],
            table->velocity_bands[region.velocities.high] + 1u};
}

uint32_t cell_of(const velmo_sfz_region_table* table, bool note_off, uint32_t key, uint32_t band)
{
    return ((note_off ? midi_values : 0) + key) * table->band_count + band;
}

template <typename Visit>
void for_each_cell(const velmo_sfz_region_table* table, const velmo_sfz_region& region, Visit visit)
{
    const footprint cells = footprint_of(table, region);
    for (uint32_t key = cells.first_key; key < cells.end_key; ++key)
        for (uint32_t band = cells.first_band; band < cells.end_band; ++band)
            visit(cell_of(table, cells.note_off, key, band));
}

uint64_t count_entries(const velmo_sfz_region_table* table)
{
    uint64_t entries = 0;
    for (const velmo_sfz_region& region : table->regions)
    {
        const footprint cells = footprint_of(table, region);
        entries += (cells.end_key - cells.first_key) * (cells.end_band - cells.first_band);
    }
    return entries;
}

void find_bands(velmo_sfz_region_table* table)
{
    bool begins_band[midi_values + 1] = {};
    for (const velmo_sfz_region& region : table->regions)
        begins_band[region.velocities.low] = begins_band[region.velocities.high + 1] = true;

    uint8_t band = 0;
    for (uint32_t velocity = 1; velocity < midi_values; ++velocity)
        table->velocity_bands[velocity] = begins_band[velocity] ? ++band : band;
    table->band_count = band + 1u;
}

void join_neighbouring_bands(velmo_sfz_region_table* table)
{
    for (uint8_t& band : table->velocity_bands)
        band /= 2;
    table->band_count = (table->band_count + 1) / 2;
}

} // namespace

bool velmo_sfz_region_table_build_index(velmo_sfz_region_table* table)
{
    find_bands(table);
    const uint64_t allowed = entries_always_allowed + entries_allowed_per_region * table->regions.size;
    uint64_t entries = count_entries(table);
    for (; entries > allowed && table->band_count > 1; entries = count_entries(table))
        join_neighbouring_bands(table);

    velmo_vector<uint32_t>& starts = table->cell_starts;
    if (entries > UINT32_MAX || !velmo_vector_resize(&table->cell_regions, static_cast<uint32_t>(entries)) ||
        !velmo_vector_resize(&starts, 2 * midi_values * table->band_count + 1))
        return false;

    // This is a counting sort. First, find where each cell ends. Then fill the cells from the end to the beginning.
    // After that, `starts` contains the beginning of each cell.
    std::ranges::fill(starts, 0u);
    for (const velmo_sfz_region& region : table->regions)
        for_each_cell(table, region, [&](uint32_t cell) { ++starts[cell]; });
    std::partial_sum(starts.begin(), starts.end(), starts.begin());
    for (uint32_t position = table->regions.size; position-- > 0;)
        for_each_cell(table, table->regions[position],
                      [&](uint32_t cell) { table->cell_regions[--starts[cell]] = position; });
    return true;
}

std::span<const uint32_t> velmo_sfz_region_table_find(const velmo_sfz_region_table* table, bool note_off, uint8_t key,
                                                      uint8_t velocity)
{
    const uint32_t cell = cell_of(table, note_off, key, table->velocity_bands[velocity]);
    const uint32_t* entries = table->cell_regions.data;
    return {entries + table->cell_starts[cell], entries + table->cell_starts[cell + 1]};
}

bool velmo_sfz_region_table_has_key(const velmo_sfz_region_table* table, uint8_t key)
{
    const auto has_entries = [&](bool note_off)
    {
        return table->cell_starts[cell_of(table, note_off, key, 0)] <
               table->cell_starts[cell_of(table, note_off, key + 1, 0)];
    };
    return has_entries(false) || has_entries(true);
}
