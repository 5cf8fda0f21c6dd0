// A theme is a piece with a tempo, a time signature and a length. A running mixer plays exactly one, and its effects
// follow that theme's tempo. The caller holds the mixer lock; velmo.h lists the errors.
#pragma once

#include "velmo_tables.h"

#include <cstdint>

struct velmo_theme
{
    char name[velmo_name_capacity];
    double initial_bpm;
    velmo_mixer* mixer;
    uint32_t cursor; ///< The frame being played; it wraps at `length`.
    uint32_t length; ///< In frames; 0 until it is first calculated.
    uint16_t numerator;
    uint16_t denominator;
    uint16_t bars;
};

/// Stores and returns the length in frames at the mixer's rate.
uint32_t velmo_theme_calculate_total_length(velmo_theme* theme);
/// `bar` counts from 1; one that starts beyond the end leads to the beginning.
void velmo_theme_move_to_bar(velmo_theme* theme, uint16_t bar);
/// Audio thread: no locks, no allocation, no files.
void velmo_theme_advance(velmo_theme* theme, uint32_t frames);

/// The 1-based position in `themes`, or 0.
uint32_t velmo_mixer_find_theme_by_name(velmo_mixer* mixer, const char* name);

[[nodiscard]] velmo_result velmo_mixer_add_theme(velmo_mixer* mixer, const char* name, uint16_t numerator,
                                                 uint16_t denominator, uint16_t bars, double bpm);
[[nodiscard]] velmo_result velmo_mixer_get_theme_length_in_seconds(velmo_mixer* mixer, const char* name,
                                                                   double* seconds);
int32_t velmo_mixer_get_active_theme_index(velmo_mixer* mixer, double* seconds);
