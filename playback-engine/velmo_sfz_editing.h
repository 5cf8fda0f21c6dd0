// Functions that read and change the sections of an SFZ patch. Each group and each region of an SFZ text is a section.
//
// A detached patch doesn't belong to a player yet. It may only be used by one thread, which needs no lock. If a patch
// belongs to a player, hold the mixer lock while you read it. If you change it, hold the lock until
// `velmo_sfz_patch_update_internal_properties` has returned.
//
// The index of a section never changes. Pointers to sections are valid until a section is added.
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

/// `line` and `character` are counted from 1.
struct velmo_sfz_parser_error
{
    uint8_t type = velmo_sfz_parser_error_none;
    uint32_t line = 0;
    uint32_t character = 0;
};

/// Errors: velmo_error_invalidinput (there is no such opcode).
[[nodiscard]] velmo_result velmo_sfz_get_opcode_datatype(uint16_t opcode, velmo_sfz_datatype* datatype);

/// Returns the groups and regions. The sections of the SFZ text are in their original order. Sections that were added
/// later follow them.
std::span<velmo_sfz_section> velmo_sfz_patch_get_sections(velmo_sfz_patch* patch);

/// Returns the opcodes that are set in the section itself, without those of its group. They are valid until the patch
/// is changed. If the text contains the opcode `key`, the result contains `lokey`, `hikey` and `pitch_keycenter`
/// instead.
std::span<const velmo_sfz_opcode> velmo_sfz_section_get_opcodes(const velmo_sfz_patch* patch,
                                                                const velmo_sfz_section* section);

/// Looks for the value in the section, then in its group, and finally uses the default. The last three arguments say
/// which of these steps are allowed. Returns false if there is no value. Some opcodes, such as `sample` and `cutoff`,
/// have no default.
bool velmo_sfz_section_get_opcode_value(const velmo_sfz_patch* patch, const velmo_sfz_section* section,
                                        velmo_sfz_opcode_index opcode, int suffix, double* value, bool search_section,
                                        bool search_group, bool use_default);

/// Returns the path of a sample, as it is stored in the mixer's list of audio files. `sample` is the index of the
/// sample in the patch. The opcode `sample` has this index as its value. Returns null if the index is invalid.
const char* velmo_sfz_patch_get_sample_path(const velmo_sfz_patch* patch, uint32_t sample);

/// Returns the factor by which the tuning of the patch changes the duration of its samples. For example, if the patch
/// is tuned up by an octave, the factor is 0.5.
double velmo_sfz_patch_get_tuning_factor(const velmo_sfz_patch* patch);

/// Adds or replaces an opcode. The value is limited to the range of the opcode, and rounded if the opcode needs an
/// integer.
/// Errors: velmo_error_invalidinput (the value isn't finite, the suffix doesn't fit the opcode, or the value of the
/// opcode `sample` isn't the index of a sample in the patch).
[[nodiscard]] velmo_result velmo_sfz_section_set_opcode(velmo_sfz_patch* patch, velmo_sfz_section* section,
                                                        velmo_sfz_opcode_index opcode, int suffix, double value);

/// Removes an opcode that is set in the section itself. After this, the value of the group applies again.
void velmo_sfz_section_remove_opcode(velmo_sfz_patch* patch, velmo_sfz_section* section, velmo_sfz_opcode_index opcode,
                                     int suffix);

/// Reserves memory for this number of new opcodes in each region. Optional, but faster if you are going to add opcodes
/// to every region.
[[nodiscard]] velmo_result velmo_sfz_patch_make_room_for_opcodes(velmo_sfz_patch* patch, uint8_t per_region);

/// Decides whether the region plays if there is a legato transition for the note. If you copy the region later, the
/// copy gets the same rule.
void velmo_sfz_section_set_transition_rule(velmo_sfz_patch* patch, velmo_sfz_section* region,
                                           velmo_sfz_transition_rule rule);

/// Adds an empty section at the end. `group` is the index of the group from which a region inherits opcodes, or
/// `velmo_sfz_no_group`.
[[nodiscard]] velmo_result velmo_sfz_patch_append_section(velmo_sfz_patch* patch, bool is_region, int32_t group,
                                                          uint32_t* index);

/// Adds a copy of the section `original` at the end. It has the same opcodes, the same sample and the same group.
[[nodiscard]] velmo_result velmo_sfz_patch_copy_section(velmo_sfz_patch* patch, uint32_t original, uint32_t* index);

/// Turns a region into an empty group, so that it no longer plays. The indices of the other sections don't change.
void velmo_sfz_patch_drop_region(velmo_sfz_patch* patch, velmo_sfz_section* region);

/// Adds a sample to the patch. `path` is relative to the folder of the patch's file. `sample` receives the index of the
/// new sample. To play the sample in a region, set the opcode `sample` of the region to this index.
[[nodiscard]] velmo_result velmo_sfz_patch_add_sample(velmo_sfz_patch* patch, const char* path, uint32_t* sample);

/// Adds all sections of another SFZ file at the end. `first_section` receives the index of the first one. The paths of
/// their samples are relative to the other file. The patch keeps the parsed file. So it is faster to import the same
/// file again, even after the patch was reloaded. `error` may be null.
/// Errors: velmo_error_filenotfound, velmo_error_reading, velmo_error_invalidinput (the text is invalid),
/// velmo_error_outofmemory.
[[nodiscard]] velmo_result velmo_sfz_patch_import_file(velmo_sfz_patch* patch, const char* path,
                                                       velmo_sfz_parser_error* error, uint32_t* first_section);

/// Call this once after all changes, so that they take effect. If `close_voices` is true, and the patch belongs to a
/// player, all voices of this patch end.
/// Errors: velmo_error_outofmemory (the patch continues to play the old regions).
[[nodiscard]] velmo_result velmo_sfz_patch_update_internal_properties(velmo_sfz_patch* patch, bool close_voices);

/// Frees a detached patch, which may be null. Call this before the mixer is destroyed. Takes the mixer lock if the
/// patch refers to audio files of the mixer (see `velmo_sfz_player_generator_reference_samples`).
void velmo_sfz_patch_destroy(velmo_sfz_patch* patch);
