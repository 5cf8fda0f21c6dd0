// The groups and regions of an SFZ text, as the parser leaves them and as the rewrite passes edit them.
#pragma once

#include "runtime/velmo_vector.h"
#include "sfz/velmo_sfz_opcode_index.h"

#include <cstdint>
#include <span>

inline constexpr int32_t velmo_sfz_no_group = -1;
inline constexpr int16_t velmo_sfz_no_interval = -128;

/// One `name=value`. Integers, notes and keywords are whole numbers, all of which a double holds exactly; the value
/// of `sample` is a position in the sample list of the patch.
struct velmo_sfz_opcode
{
    double value;
    velmo_sfz_opcode_index index;
    int16_t suffix;
};

/// Makes a region depend on whether a legato transition of its patch answers the same note-on. No opcode says this: it
/// is for whoever joins transitions to a patch, and knows nothing of the intervals that were recorded.
enum class velmo_sfz_transition_rule : uint8_t
{
    regardless,
    only_with,
    only_without
};

struct velmo_sfz_section
{
    uint32_t first_opcode;
    uint16_t opcode_count;
    uint16_t opcode_capacity;
    int32_t group; ///< The index of the section that a region inherits from, or `velmo_sfz_no_group`.
    bool is_region;
    velmo_sfz_transition_rule transition_rule = velmo_sfz_transition_rule::regardless;

    // Of a region or its group, as of the last velmo_sfz_patch_update_internal_properties.
    int8_t hikey = -1;
    int8_t pitch_keycenter = -1;
    uint8_t trigger = velmo_sfz_trigger_attack;
    int16_t last_note_interval = velmo_sfz_no_interval;
};

/// Sections whose opcodes all lie in one array, so that a redeploy copies a whole patch in two strokes.
struct velmo_sfz_section_list
{
    velmo_vector<velmo_sfz_section> sections;
    velmo_vector<velmo_sfz_opcode> opcodes; ///< Those of one section lie together, with gaps left by edits.
};

void velmo_sfz_section_list_initialize(velmo_sfz_section_list* list, const velmo_memory_functions* memory);
void velmo_sfz_section_list_destroy(velmo_sfz_section_list* list);

/// Null when memory runs out. Moves the other sections.
[[nodiscard]] velmo_sfz_section* velmo_sfz_section_list_append(velmo_sfz_section_list* list, bool is_region,
                                                               int32_t group);

/// Appends copies of all sections of `source`, whose sample numbers are raised by `first_sample`. False when memory
/// runs out; nothing has changed then.
[[nodiscard]] bool velmo_sfz_section_list_append_all(velmo_sfz_section_list* list, const velmo_sfz_section_list* source,
                                                     uint32_t first_sample);

/// Gives every region room for `more` opcodes, in one allocation. False when memory runs out; nothing has changed then.
[[nodiscard]] bool velmo_sfz_section_list_make_room(velmo_sfz_section_list* list, uint8_t more);

/// Gives `section` a copy of the opcodes of `original` in place of its own. False when memory runs out.
[[nodiscard]] bool velmo_sfz_section_list_copy_opcodes(velmo_sfz_section_list* list, velmo_sfz_section* section,
                                                       const velmo_sfz_section* original);

/// Adds the opcode, or replaces the section's value for it; `key` sets the three opcodes that it stands for. False
/// when memory runs out; nothing has changed then.
[[nodiscard]] bool velmo_sfz_section_list_set_opcode(velmo_sfz_section_list* list, velmo_sfz_section* section,
                                                     velmo_sfz_opcode opcode);

void velmo_sfz_section_list_remove_opcode(velmo_sfz_section_list* list, velmo_sfz_section* section,
                                          velmo_sfz_opcode_index index, int suffix);

/// The section's own opcodes; none for a null section. Valid until the list is edited.
inline std::span<const velmo_sfz_opcode> velmo_sfz_section_list_get_opcodes(const velmo_sfz_section_list* list,
                                                                            const velmo_sfz_section* section)
{
    if (!section)
        return {};
    return {list->opcodes.data + section->first_opcode, section->opcode_count};
}

/// Null for a group, and for a region without one.
inline const velmo_sfz_section* velmo_sfz_section_list_get_group(const velmo_sfz_section_list* list,
                                                                 const velmo_sfz_section* section)
{
    return section->group == velmo_sfz_no_group ? nullptr : list->sections.data + section->group;
}

inline const velmo_sfz_opcode* velmo_sfz_find_opcode(std::span<const velmo_sfz_opcode> opcodes,
                                                     velmo_sfz_opcode_index index, int suffix)
{
    for (const velmo_sfz_opcode& opcode : opcodes)
        if (opcode.index == index && opcode.suffix == suffix)
            return &opcode;
    return nullptr;
}
