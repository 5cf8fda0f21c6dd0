// Frames, beats and bars of a theme. Frames count from 0, beats and bars from 1; an absolute beat counts from the
// theme's beginning. Whole frames saturate. All is fit for the audio thread.
//
// A beat rarely falls on a whole frame. So whatever is on a beat is given its frame once, here, and "at or after" is
// decided on those frames: rounding then neither skips nor repeats anything.
#pragma once

#include "music/velmo_theme.h"

#include <cstdint>

struct velmo_bars_and_beats
{
    uint32_t bar;
    double beat; ///< Within the bar.
};

/// Both take a number that is whole but for rounding errors as that whole number, and give 0 for a negative one.
uint32_t velmo_round_frames_down(double frames);
uint32_t velmo_round_frames_up(double frames);
uint32_t velmo_saturate_frames(uint64_t frames);

/// Stores and returns the length in frames at the mixer's rate.
uint32_t velmo_theme_calculate_total_length(velmo_theme* theme);
double velmo_theme_get_bar_length_in_seconds(const velmo_theme* theme);
double velmo_theme_get_frames_per_beat(const velmo_theme* theme);

double velmo_theme_convert_absolute_frame_to_absolute_beat(const velmo_theme* theme, double frame);
double velmo_theme_convert_absolute_beat_to_absolute_frame(const velmo_theme* theme, double beat);
/// Zeros for a beat below 1, and back.
velmo_bars_and_beats velmo_theme_convert_absolute_beat_to_bars_and_beats(const velmo_theme* theme, double beat);
double velmo_theme_convert_bars_and_beats_to_absolute_beat(const velmo_theme* theme, velmo_bars_and_beats place);

/// The frame in which a beat or a bar begins, but at most the theme's length.
uint32_t velmo_theme_get_beat_frame(const velmo_theme* theme, double beat);
uint32_t velmo_theme_get_bar_frame(const velmo_theme* theme, uint32_t bar);

/// Forwards, past the theme's end if need be. Here a beat counts from the first whole frame at or after it.
uint32_t velmo_theme_get_distance_in_frames_between_absolute_beats(const velmo_theme* theme, double from, double to);

/// Where the looping theme is so many frames after, or before, `frame`.
inline uint32_t velmo_theme_add_frames(const velmo_theme* theme, uint32_t frame, uint64_t frames)
{
    return static_cast<uint32_t>((frame + frames) % theme->length);
}

inline uint32_t velmo_theme_subtract_frames(const velmo_theme* theme, uint32_t frame, uint64_t frames)
{
    return velmo_theme_add_frames(theme, frame, theme->length - frames % theme->length);
}
