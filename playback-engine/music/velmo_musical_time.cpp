#include "music/velmo_musical_time.h"

#include "mixer/velmo_mixer.h"
#include "runtime/velmo_utilities.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr double rounding_error = 1e-5;

uint32_t to_unsigned(double number)
{
    return number > 0 ? static_cast<uint32_t>(std::min<double>(number, UINT32_MAX)) : 0;
}

} // namespace

uint32_t velmo_round_frames_down(double frames)
{
    return to_unsigned(frames + rounding_error);
}

uint32_t velmo_round_frames_up(double frames)
{
    return to_unsigned(std::ceil(frames - rounding_error));
}

uint32_t velmo_saturate_frames(uint64_t frames)
{
    return static_cast<uint32_t>(std::min<uint64_t>(frames, UINT32_MAX));
}

uint32_t velmo_theme_calculate_total_length(velmo_theme* theme)
{
    const double frames = theme->mixer->sample_rate * velmo_theme_get_bar_length_in_seconds(theme) * theme->bars;
    // At an extremely high tempo, a theme could be shorter than one frame. But the length must not be 0, because
    // positions are calculated modulo the length.
    theme->length = std::max(to_unsigned(frames), 1u);
    return theme->length;
}

double velmo_theme_get_bar_length_in_seconds(const velmo_theme* theme)
{
    return theme->numerator * (60.0 / theme->initial_bpm * 4.0 / theme->denominator);
}

double velmo_theme_get_frames_per_beat(const velmo_theme* theme)
{
    return velmo_get_frames_per_beat(theme->denominator, theme->initial_bpm, theme->mixer->sample_rate);
}

double velmo_theme_convert_absolute_frame_to_absolute_beat(const velmo_theme* theme, double frame)
{
    return frame > rounding_error ? frame / velmo_theme_get_frames_per_beat(theme) + 1 : 1;
}

double velmo_theme_convert_absolute_beat_to_absolute_frame(const velmo_theme* theme, double beat)
{
    return beat > 1 ? (beat - 1) * velmo_theme_get_frames_per_beat(theme) : 0;
}

velmo_bars_and_beats velmo_theme_convert_absolute_beat_to_bars_and_beats(const velmo_theme* theme, double beat)
{
    if (beat < 1)
        return {};
    return {to_unsigned((beat - 1) / theme->numerator + 1), std::fmod(beat - 1, theme->numerator) + 1};
}

double velmo_theme_convert_bars_and_beats_to_absolute_beat(const velmo_theme* theme, velmo_bars_and_beats place)
{
    return place.bar > 0 && place.beat >= 1 ? (place.bar - 1.0) * theme->numerator + place.beat : 0;
}

uint32_t velmo_theme_get_beat_frame(const velmo_theme* theme, double beat)
{
    return std::min(velmo_round_frames_down(velmo_theme_convert_absolute_beat_to_absolute_frame(theme, beat)),
                    theme->length);
}

uint32_t velmo_theme_get_bar_frame(const velmo_theme* theme, uint32_t bar)
{
    return velmo_theme_get_beat_frame(theme, velmo_theme_convert_bars_and_beats_to_absolute_beat(theme, {bar, 1}));
}

uint32_t velmo_theme_get_distance_in_frames_between_absolute_beats(const velmo_theme* theme, double from, double to)
{
    const auto get_frame = [theme](double beat)
    {
        return std::min(velmo_round_frames_up(velmo_theme_convert_absolute_beat_to_absolute_frame(theme, beat)),
                        theme->length);
    };
    const uint32_t first = get_frame(from);
    const uint32_t last = get_frame(to);
    return last >= first ? last - first : theme->length - first + last;
}
