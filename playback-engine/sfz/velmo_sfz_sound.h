// How a region sounds: every opcode resolved through region, group and default. A plain record without pointers,
// so a voice may keep it, or parts of it, beyond the life of the patch's sections.
#pragma once

#include "sfz/velmo_sfz_region.h"
#include "sfz/velmo_sfz_section.h"

#include <cstdint>
#include <span>

/// An opcode such as `gain_cc7` or `ampeg_attackcc1`: adds nothing at controller value 0 and `amount` at 127.
struct velmo_sfz_modulation
{
    velmo_sfz_opcode_index opcode;
    uint8_t controller;
    float amount;
};

/// `xfin_loccN` to `xfout_hiccN` of one controller. A fade-in that isn't set is 0 to 0, a fade-out 127 to 127: at
/// or above `in.high` and at or below `out.low` the region is at full level.
struct velmo_sfz_controller_crossfade
{
    uint8_t controller;
    velmo_sfz_range<uint8_t> in;
    velmo_sfz_range<uint8_t> out;
};

inline constexpr uint32_t velmo_sfz_max_modulations = 32;
inline constexpr uint32_t velmo_sfz_max_controller_crossfades = 8;

struct velmo_sfz_sound
{
    /// By opcode index, in the units of the text, for the opcodes without a suffix. Those without a default are:
    ///   -1 unless set: `cutoff`, the envelopes' slopes, `one_shot_after`, `amp_fade_out_start`, `off_release`,
    ///                  `last_same_note_fade_out`, `volume_audible_scaling_attack`, `bpmcenter`, `dynamic_layer`
    ///   2^32 unless set: `end`, `loop_end`
    ///   infinity unless set: `last_same_note_fade_out_hitime`
    double values[velmo_sfz_opcode_count];

    /// The amplitude for the note's velocity, from `amp_veltrack` and `amp_velcurve_N`.
    float velocity_gain;

    uint32_t modulation_count;
    velmo_sfz_modulation modulations[velmo_sfz_max_modulations];
    uint32_t crossfade_count;
    velmo_sfz_controller_crossfade crossfades[velmo_sfz_max_controller_crossfades];

    double operator[](velmo_sfz_opcode_index opcode) const { return values[opcode]; }
};

/// Audio thread: no locks, no allocation, no files.
void velmo_sfz_sound_initialize(velmo_sfz_sound* sound, const velmo_sfz_section_list* list,
                                const velmo_sfz_region* region, uint8_t velocity);
