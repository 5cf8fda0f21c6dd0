/*
 * Converts the musical length of themes into frames, moves their playback cursor, and manages them
 * by name in the mixer's list. Moving the cursor relies on `length`, so the length has to be
 * calculated first.
 */
#include "mixer/velmo_theme.h"

#include "mixer/velmo_names.h"
#include "velmo_internal.h"

#include <algorithm>
#include <cmath>

namespace
{

// The tempo counts quarter notes. At 120 bpm in 6/8, a beat takes 60 / 120 * 4 / 8 = 0.25 seconds
// and a bar 1.5 seconds, which is 72000 frames at 48000 Hz. The result is capped, because
// converting a larger double to uint32_t is undefined.
uint32_t frames_of_bars(const velmo_theme* theme, uint32_t bars)
{
    const double seconds_per_beat = 60.0 / theme->initial_bpm * 4.0 / theme->denominator;
    const double frames = theme->mixer->sample_rate * (theme->numerator * seconds_per_beat) * bars;
    return static_cast<uint32_t>(std::min<double>(frames, UINT32_MAX));
}

} // namespace

uint32_t velmo_theme_calculate_total_length(velmo_theme* theme)
{
    theme->length = frames_of_bars(theme, theme->bars);
    return theme->length;
}

void velmo_theme_move_to_bar(velmo_theme* theme, uint16_t bar)
{
    const uint32_t frame = frames_of_bars(theme, bar - 1);
    theme->cursor = frame < theme->length ? frame : 0;
}

// The sum has 64 bits, so it can't wrap before the modulo. With a length of 96000, a cursor of
// 95900 and 512 frames lead to 412.
void velmo_theme_advance(velmo_theme* theme, uint32_t frames)
{
    // At an absurd tempo a theme is shorter than a frame.
    if (theme->length > 0)
        theme->cursor = static_cast<uint32_t>((uint64_t{theme->cursor} + frames) % theme->length);
}

uint32_t velmo_mixer_find_theme_by_name(velmo_mixer* mixer, const char* name)
{
    return velmo_find_by_name(mixer->themes, name);
}

velmo_result velmo_mixer_add_theme(velmo_mixer* mixer, const char* name, uint16_t numerator, uint16_t denominator,
                                   uint16_t bars, double bpm)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    // `std::isfinite` also rejects NaN, which would pass the test `bpm < 1`.
    if (!velmo_is_valid_name(name) || !std::isfinite(bpm) || bpm < 1 || numerator == 0 || denominator == 0 || bars == 0)
        return velmo_error_invalidinput;
    if (velmo_mixer_find_theme_by_name(mixer, name))
        return velmo_error_duplicate;

    velmo_theme theme{
        .initial_bpm = bpm, .mixer = mixer, .numerator = numerator, .denominator = denominator, .bars = bars};
    velmo_copy_name(theme.name, name);
    return velmo_vector_append(&mixer->themes, theme) ? velmo_success : velmo_error_outofmemory;
}

velmo_result velmo_mixer_get_theme_length_in_seconds(velmo_mixer* mixer, const char* name, double* seconds)
{
    const uint32_t position = velmo_mixer_find_theme_by_name(mixer, name);
    if (!position)
        return velmo_error_themenotfound;
    if (!seconds)
        return velmo_error_invalidinput;
    *seconds =
        static_cast<double>(velmo_theme_calculate_total_length(&mixer->themes[position - 1])) / mixer->sample_rate;
    return velmo_success;
}

// `seconds` is left unchanged if the mixer isn't running.
int32_t velmo_mixer_get_active_theme_index(velmo_mixer* mixer, double* seconds)
{
    if (seconds && velmo_mixer_is_running(mixer))
        *seconds = static_cast<double>(mixer->themes[mixer->current_theme].cursor) / mixer->sample_rate;
    return mixer->current_theme;
}
