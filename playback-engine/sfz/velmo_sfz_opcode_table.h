// The opcodes that the player knows: their names, types, ranges and defaults, and the mixer's index of the names.
#pragma once

#include "sfz/velmo_sfz_opcode_index.h"
#include "velmo_result.h"

#include <array>
#include <cstdint>

struct velmo_mixer;

/// The greatest controller number or velocity after an opcode's name.
inline constexpr int velmo_sfz_max_suffix = 127;

struct velmo_sfz_opcode_token
{
    const char* name;
    velmo_sfz_datatype type;
    double minimum;
    double maximum;
    double default_value; ///< Outside the range for an opcode that has none: the voices read that as "not set".
    const char* alias = nullptr;
};

extern const velmo_sfz_opcode_token velmo_sfz_opcode_tokens[velmo_sfz_opcode_count];
/// The tokens' defaults side by side, for a voice to copy in one stroke.
extern const std::array<double, velmo_sfz_opcode_count> velmo_sfz_opcode_defaults;

/// Whether a controller number or a velocity must follow the name.
bool velmo_sfz_opcode_takes_suffix(velmo_sfz_opcode_index opcode);

/// Names and keywords match in either case, whatever the locale.
constexpr char velmo_sfz_to_lower(char character)
{
    return character >= 'A' && character <= 'Z' ? static_cast<char>(character - 'A' + 'a') : character;
}

/// Fills `sfz_opcodes` unless that is done already. The caller holds the mixer lock. Errors: outofmemory.
[[nodiscard]] velmo_result velmo_mixer_populate_sfz_opcode_table(velmo_mixer* mixer);

/// The opcode's index + 1, or 0. `text` needs no terminator; `suffix_position` is where its trailing digits begin, or
/// 0. The name without these digits is tried first. Needs no lock: the table never changes once a player exists.
uint16_t velmo_mixer_find_sfz_opcode(const velmo_mixer* mixer, const char* text, uint32_t suffix_position,
                                     uint32_t length);
