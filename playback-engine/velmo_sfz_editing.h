// Reading and editing the sections of an SFZ patch.
//
// A detached patch belongs to one thread, which needs no lock. A patch in a player is read under the mixer lock; who
// edits one holds that lock until `velmo_sfz_patch_update_internal_properties` has returned.
// Section indices never change. Pointers to sections are valid until a section is added.
#pragma once

#include "sfz/velmo_sfz_opcode_index.h"
#include "sfz/velmo_sfz_section.h"
#include "velmo.h"

#include <cstdint>
#include <span>

struct velmo_sfz_patch;

enum velmo_sfz_parser_error_type : uint8_t
{
    velmo_sfz_parser_error_none,
    velmo_sfz_parser_error_unknown_opcode,
    velmo_sfz_parser_error_malformed_opcode,
    velmo_sfz_parser_error_value_too_small,
    velmo_sfz_parser_error_value_too_large,
    velmo_sfz_parser_error_value_unrecognized,
    velmo_sfz_parser_error_definition_too_large,
    velmo_sfz_parser_error_no_initial_section
};

/// Line and character count from 1.
struct velmo_sfz_parser_error
{
    uint8_t type = velmo_sfz_parser_error_none;
    uint32_t line = 0;
    uint32_t character = 0;
};

/// 4 for an index beyond the table.
[[nodiscard]] velmo_result velmo_sfz_get_opcode_datatype(uint16_t opcode, velmo_sfz_datatype* datatype);

// Reading ------------------------------------------------------------------------------------------------------------

/// The groups and regions: those of the text in its order, then those that were added.
std::span<velmo_sfz_section> velmo_sfz_patch_get_sections(velmo_sfz_patch* patch);

/// The section's own opcodes, valid until the patch is edited. `key` is kept as the three opcodes that it stands for.
std::span<const velmo_sfz_opcode> velmo_sfz_section_get_opcodes(const velmo_sfz_patch* patch,
                                                                const velmo_sfz_section* section);

/// Looks in the places that are asked for, in this order. True when a value was written; an opcode without a default
/// (`sample`, `cutoff`, ...) that is set nowhere gives false.
bool velmo_sfz_section_get_opcode_value(const velmo_sfz_patch* patch, const velmo_sfz_section* section,
                                        velmo_sfz_opcode_index opcode, int suffix, double* value, bool search_section,
                                        bool search_group, bool use_default);

/// The path, as the mixer's file table spells it, for a value of `sample`; null for a number that names none.
const char* velmo_sfz_patch_get_sample_path(const velmo_sfz_patch* patch, uint32_t sample);

/// 2^(-tune / 1200) for the patch's tune in cents.
double velmo_sfz_patch_get_tuning_factor(const velmo_sfz_patch* patch);

// Editing ------------------------------------------------------------------------------------------------------------

/// Adds or replaces an opcode. The value is brought into the opcode's range, and rounded unless the opcode is real.
/// 4 for a value that is not finite, a suffix that doesn't fit the opcode, or a `sample` that the patch doesn't have.
[[nodiscard]] velmo_result velmo_sfz_section_set_opcode(velmo_sfz_patch* patch, velmo_sfz_section* section,
                                                        velmo_sfz_opcode_index opcode, int suffix, double value);

/// Removes the section's own value, if it has one; the group's shows again.
void velmo_sfz_section_remove_opcode(velmo_sfz_patch* patch, velmo_sfz_section* section, velmo_sfz_opcode_index opcode,
                                     int suffix);

/// Optional, before opcodes are added to every region: it spares the patch from growing step by step.
[[nodiscard]] velmo_result velmo_sfz_patch_make_room_for_opcodes(velmo_sfz_patch* patch, uint8_t per_region);

/// A copy of the region has the same rule.
void velmo_sfz_section_set_transition_rule(velmo_sfz_patch* patch, velmo_sfz_section* region,
                                           velmo_sfz_transition_rule rule);

/// Appends an empty section. `group` is the index of the group that a region inherits from, or `velmo_sfz_no_group`.
[[nodiscard]] velmo_result velmo_sfz_patch_append_section(velmo_sfz_patch* patch, bool is_region, int32_t group,
                                                          uint32_t* index);

/// Appends a section with the same opcodes, sample and group as section `original`.
[[nodiscard]] velmo_result velmo_sfz_patch_copy_section(velmo_sfz_patch* patch, uint32_t original, uint32_t* index);

/// Takes a region out of the patch. An empty group stays in its place, so that no other section moves.
void velmo_sfz_patch_drop_region(velmo_sfz_patch* patch, velmo_sfz_section* region);

/// Gives the value of `sample` for a path, which is relative to the folder of the patch's file.
[[nodiscard]] velmo_result velmo_sfz_patch_add_sample(velmo_sfz_patch* patch, const char* path, uint32_t* sample);

/// Appends all sections of another SFZ file, from `first_section` on; their samples are relative to that file. The
/// patch keeps the parsed file, so that importing it again, also after a reload, reads nothing. `error` may be null.
/// Fails with 42 (no such file), 45 (unreadable), 4 (a parse error) or 5.
[[nodiscard]] velmo_result velmo_sfz_patch_import_file(velmo_sfz_patch* patch, const char* path,
                                                       velmo_sfz_parser_error* error, uint32_t* first_section);

/// Compiles the sections as they are now: once, after all edits. A patch in a player ends its voices if
/// `close_voices` is set; if memory runs out (5) it keeps the regions of the last update.
[[nodiscard]] velmo_result velmo_sfz_patch_update_internal_properties(velmo_sfz_patch* patch, bool close_voices);

/// Frees a detached patch, before its mixer goes; null is harmless. Takes the mixer lock only if the patch has
/// referenced its samples and was never hung in.
void velmo_sfz_patch_destroy(velmo_sfz_patch* patch);
