// The compiled regions of a patch: for each the conditions under which it sounds, and an index by key and velocity.
// How it sounds is worked out only when a voice starts (velmo_sfz_sound.h), which keeps compiling cheap.
#pragma once

#include "runtime/velmo_vector.h"
#include "sfz/velmo_sfz_section.h"

#include <bitset>
#include <cstdint>
#include <span>

/// Both ends belong to the range.
template <typename Value>
struct velmo_sfz_range
{
    Value low;
    Value high;

    template <typename Other>
    constexpr bool contains(Other value) const
    {
        return low <= value && value <= high;
    }
};

/// `loccN` and `hiccN`.
struct velmo_sfz_controller_condition
{
    uint8_t controller;
    velmo_sfz_range<uint8_t> values;
};

inline constexpr int8_t velmo_sfz_no_key = -1;
inline constexpr uint32_t velmo_sfz_max_sequence_length = 100;

/// Each field is the region's value, else its group's, else the default.
struct velmo_sfz_region
{
    uint32_t section; ///< The index of the section that it was compiled from.
    uint32_t sample;  ///< A position in the sample list of the patch.

    velmo_sfz_trigger trigger;
    velmo_sfz_range<uint8_t> channels;
    velmo_sfz_range<int8_t> keys;
    velmo_sfz_range<uint8_t> velocities;
    velmo_sfz_range<uint8_t> channel_aftertouch;
    velmo_sfz_range<uint8_t> poly_aftertouch;
    uint8_t seq_length;
    uint8_t seq_position;
    velmo_sfz_range<int16_t> bend;
    velmo_sfz_range<float> random; ///< The high end itself is excluded.
    velmo_sfz_range<float> bpm;    ///< The high end itself is excluded.

    velmo_sfz_range<int8_t> switch_keys; ///< 0 to 127 unless set.
    int8_t sw_last;                      ///< This and the next three: `velmo_sfz_no_key` unless set.
    int8_t sw_down;
    int8_t sw_up;
    int8_t sw_previous;
    velmo_sfz_sw_vel sw_vel;

    velmo_sfz_transition_rule transition_rule;
    int16_t last_note_interval;                 ///< `velmo_sfz_no_interval` unless set.
    velmo_sfz_range<float> last_note_time;      ///< Seconds; 0 to infinity unless set.
    velmo_sfz_range<float> last_same_note_time; ///< Seconds; 0 to infinity unless set.

    uint32_t first_controller_condition;
    uint32_t controller_condition_count;
};

/// Whether the end of a note plays it, and not the beginning.
inline bool velmo_sfz_region_is_release(const velmo_sfz_region& region)
{
    return region.trigger == velmo_sfz_trigger_release || region.trigger == velmo_sfz_trigger_release_key;
}

struct velmo_sfz_region_table
{
    velmo_vector<velmo_sfz_region> regions; ///< In the order of the text.
    velmo_vector<velmo_sfz_controller_condition> controller_conditions;

    // The index: a cell for each kind of event, key and band of velocities.
    velmo_vector<uint32_t> cell_starts;  ///< Where each cell begins in `cell_regions`, and the last one ends.
    velmo_vector<uint32_t> cell_regions; ///< Positions in `regions`.
    uint8_t velocity_bands[128];
    uint32_t band_count;

    bool has_transitions;                  ///< Regions with `last_note_interval`.
    std::bitset<128> choosing_controllers; ///< They decide what a note-on plays. Pedals aren't listed.
    bool has_sequence_length[velmo_sfz_max_sequence_length + 1];
    uint8_t greatest_sequence_length; ///< 1 in a patch without round robins.

    /// From the lowest `sw_lokey` to the highest `sw_hikey` of the regions with `sw_last`; empty without any.
    velmo_sfz_range<int8_t> switch_keys;

    /// The analysis times, in seconds, of the first region with a `volume_audible_scaling` (or its `_attack`).
    bool follows_audible_level;
    float audible_analysis_attack;
    float audible_analysis_release;
};

void velmo_sfz_region_table_initialize(velmo_sfz_region_table* table, const velmo_memory_functions* memory);
void velmo_sfz_region_table_destroy(velmo_sfz_region_table* table);

/// Fills an empty table with the regions that have a sample, and refreshes the sections' cached fields. False when
/// memory runs out.
[[nodiscard]] bool velmo_sfz_region_table_compile(velmo_sfz_region_table* table, velmo_sfz_section_list* list);

/// The last step of compiling: builds the index over `regions`. False when memory runs out.
[[nodiscard]] bool velmo_sfz_region_table_build_index(velmo_sfz_region_table* table);

/// The positions, ascending, of the regions that may sound for a key and velocity (0 to 127 each): those with the
/// triggers `release` and `release_key` if `note_off`, else the others. The caller still checks every condition,
/// the velocity too.
/// Audio thread: no locks, no allocation, no files.
std::span<const uint32_t> velmo_sfz_region_table_find(const velmo_sfz_region_table* table, bool note_off, uint8_t key,
                                                      uint8_t velocity);

/// Whether any region lies on the key. Audio thread: no locks, no allocation, no files.
bool velmo_sfz_region_table_has_key(const velmo_sfz_region_table* table, uint8_t key);

inline std::span<const velmo_sfz_controller_condition>
velmo_sfz_region_table_get_controller_conditions(const velmo_sfz_region_table* table, const velmo_sfz_region* region)
{
    return {table->controller_conditions.data + region->first_controller_condition, region->controller_condition_count};
}
