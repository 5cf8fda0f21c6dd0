// Converts between the frames, beats and bars of a theme. Frames are numbered from 0, and beats and bars from 1.
// Absolute beats are numbered from the beginning of the theme, and other beats from the beginning of their bar. The
// functions can be called on the audio thread.
//
// A beat rarely begins exactly on a frame. So these functions decide on which frame it begins, and all other code
// compares only frames. Otherwise, rounding errors could skip a beat or repeat it.
#pragma once

#include "music/velmo_theme.h"

#include <cstdint>

struct velmo_bars_and_beats
{
    uint32_t bar;
    double beat; ///< The beat within the bar.
};

/// The two rounding functions ignore tiny errors: 2.9999999 and 3.0000001 both count as 3. They return 0 for negative
/// numbers. All three functions return UINT32_MAX for numbers that are too large.
uint32_t velmo_round_frames_down(double frames);
uint32_t velmo_round_frames_up(double frames);
uint32_t velmo_saturate_frames(uint64_t frames);

/// Calculates the length of the theme in frames. Stores it in the theme, and returns it.
uint32_t velmo_theme_calculate_total_length(velmo_theme* theme);
double velmo_theme_get_bar_length_in_seconds(const velmo_theme* theme);
double velmo_theme_get_frames_per_beat(const velmo_theme* theme);

double velmo_theme_convert_absolute_frame_to_absolute_beat(const velmo_theme* theme, double frame);
double velmo_theme_convert_absolute_beat_to_absolute_frame(const velmo_theme* theme, double beat);
/// These two functions return zeros if the beat or the bar is below 1.
velmo_bars_and_beats velmo_theme_convert_absolute_beat_to_bars_and_beats(const velmo_theme* theme, double beat);
double velmo_theme_convert_bars_and_beats_to_absolute_beat(const velmo_theme* theme, velmo_bars_and_beats place);

/// Returns the frame on which a beat or a bar begins, but at most the length of the theme.
uint32_t velmo_theme_get_beat_frame(const velmo_theme* theme, double beat);
uint32_t velmo_theme_get_bar_frame(const velmo_theme* theme, uint32_t bar);

/// Returns the number of frames from one beat to the other. If `to` is before `from`, continues at the beginning of the
/// theme. Unlike velmo_theme_get_beat_frame, this function rounds up: a beat begins on the first frame at or after its
/// exact time.
uint32_t velmo_theme_get_distance_in_frames_between_absolute_beats(const velmo_theme* theme, double from, double to);

/// These two functions move a position in the theme forwards or backwards. The theme is a loop, so its end is followed
/// by its beginning.
inline uint32_t velmo_theme_add_frames(const velmo_theme* theme, uint32_t frame, uint64_t frames)
{
    return static_cast<uint32_t>((frame + frames) % theme->length);
}

inline uint32_t velmo_theme_subtract_frames(const velmo_theme* theme, uint32_t frame, uint64_t frames)
{
    return velmo_theme_add_frames(theme, frame, theme->length - frames % theme->length);
}
