// What the controllers do to a voice while it sounds. A voice keeps its own copy, so that it outlives its region.
// Audio thread: no locks, no allocation, no files.
#pragma once

#include "sfz/velmo_sfz_controllers.h"
#include "sfz/velmo_sfz_crossfade.h"
#include "sfz/velmo_sfz_sound.h"

#include <array>
#include <cstdint>
#include <optional>

/// What an envelope or an LFO acts on; an index into a voice's arrays of them.
enum velmo_sfz_aspect : uint8_t
{
    velmo_sfz_aspect_amplitude,
    velmo_sfz_aspect_pitch,
    velmo_sfz_aspect_cutoff,
    velmo_sfz_aspect_count
};

inline constexpr uint8_t velmo_sfz_equalizer_bands = 3;

/// The values that controllers move. The LFOs' come once for each aspect, the equaliser's once for each band.
enum velmo_sfz_target : uint8_t
{
    velmo_sfz_target_decibels,
    velmo_sfz_target_cutoff_cents,
    velmo_sfz_target_lfo_depth,
    velmo_sfz_target_lfo_frequency = velmo_sfz_target_lfo_depth + 3,
    velmo_sfz_target_band_frequency = velmo_sfz_target_lfo_frequency + 3,
    velmo_sfz_target_band_width = velmo_sfz_target_band_frequency + velmo_sfz_equalizer_bands,
    velmo_sfz_target_band_gain = velmo_sfz_target_band_width + velmo_sfz_equalizer_bands,
    velmo_sfz_target_count = velmo_sfz_target_band_gain + velmo_sfz_equalizer_bands
};

using velmo_sfz_target_values = std::array<float, velmo_sfz_target_count>;

struct velmo_sfz_route
{
    uint8_t target;
    uint8_t source; ///< A controller's number; the two pressures follow them.
    float amount;
};

struct velmo_sfz_modulator
{
    velmo_sfz_target_values base;
    float bend_up;
    float bend_down;
    float bend_step;

    uint8_t route_count;
    uint8_t crossfade_count;
    velmo_sfz_crossfade_curve crossfade_curve;
    std::array<velmo_sfz_controller_crossfade, velmo_sfz_max_controller_crossfades> crossfades;
    /// Of the patch's zone; always of equal power.
    std::optional<velmo_sfz_controller_crossfade> zone_fade;
    /// The region's controller opcodes, and both pressures for the cutoff and for the LFOs' depths and speeds.
    std::array<velmo_sfz_route, velmo_sfz_max_modulations + 2 * (1 + 2 * velmo_sfz_aspect_count)> routes;
};

void velmo_sfz_modulator_initialize(velmo_sfz_modulator* modulator, const velmo_sfz_sound& sound, uint8_t velocity);

/// Whether the message can change anything of a voice of that key.
bool velmo_sfz_modulator_hears(const velmo_sfz_modulator& modulator, const velmo_midi_message& message, uint8_t key);

velmo_sfz_target_values velmo_sfz_modulator_get_values(const velmo_sfz_modulator& modulator,
                                                       const velmo_sfz_controllers& controllers, uint8_t key);
float velmo_sfz_modulator_get_crossfade_gain(const velmo_sfz_modulator& modulator,
                                             const velmo_sfz_controllers& controllers);
float velmo_sfz_modulator_get_bend_cents(const velmo_sfz_modulator& modulator,
                                         const velmo_sfz_controllers& controllers);

/// What a controller opcode that counts only at the start of a voice, such as `offset_ccN`, adds now.
double velmo_sfz_sum_modulations(const velmo_sfz_sound& sound, velmo_sfz_opcode_index opcode,
                                 const velmo_sfz_controllers& controllers);
