#include "music/velmo_agility.h"

#include "music/velmo_musical_time.h"
#include "music/velmo_track.h"
#include "music/velmo_transition_option.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace
{

constexpr double shortest_beats = 1e-5;

/// The agility points of a theme, which are the frames at which the music may change. If `beats` isn't empty, there is
/// a point on each of these beats. Otherwise there is a point every `interval` beats.
struct grid
{
    const velmo_theme* theme;
    std::span<const double> beats;
    double interval;
};

/// Searches the options of the place, and then those of its parents up to the mixer. Returns the first list or interval
/// of agility points that it finds. If there is none, returns a grid with a point on every beat.
grid find_grid(const velmo_place& place, uint32_t preset)
{
    for (int depth = velmo_place_get_depth(place); depth >= velmo_depth_mixer; --depth)
    {
        const auto* options =
            velmo_place_get_options(place.theme->mixer, velmo_place_limit(place, static_cast<velmo_depth>(depth)));
        if (const velmo_variant* list =
                velmo_transition_option_array_find(options, velmo_option_agility_points, preset))
            return {place.theme, {static_cast<const double*>(list->array), list->array_size}};
        if (const velmo_variant* interval =
                velmo_transition_option_array_find(options, velmo_option_agility_interval, preset))
            return {place.theme, {}, interval->value.as_double};
    }
    return {place.theme, {}, 1};
}

/// Returns the distance between two agility points (frames at which the music may change). The distance is at least one
/// frame, and at most the length of the theme. Only for a grid without a list of beats.
double get_spacing(const grid& points)
{
    const double frames = points.interval * velmo_theme_get_frames_per_beat(points.theme);
    return points.interval < shortest_beats ? 1 : std::clamp<double>(frames, 1, points.theme->length);
}

uint32_t get_frame_of_point(const grid& points, double number)
{
    return std::min(velmo_round_frames_down(number * get_spacing(points)), points.theme->length);
}

/// Agility points (frames at which the music may change) are numbered from 0, beginning at the start of the theme.
/// Returns the number of the first one at or after `frame`. Only for a grid without a list of beats.
double find_point(const grid& points, uint32_t frame)
{
    const double number = std::floor(frame / get_spacing(points));
    return get_frame_of_point(points, number) < frame ? number + 1 : number;
}

uint32_t get_frames_to_next_point(const grid& points, uint32_t frame)
{
    if (points.beats.empty())
        return get_frame_of_point(points, find_point(points, frame)) - frame;
    for (const double beat : points.beats)
        if (const uint32_t point = velmo_theme_get_beat_frame(points.theme, beat); point >= frame)
            return point - frame;
    return velmo_theme_subtract_frames(points.theme, velmo_theme_get_beat_frame(points.theme, points.beats[0]), frame);
}

uint32_t get_frames_since_last_point(const grid& points, uint32_t frame)
{
    if (points.beats.empty())
        return frame - get_frame_of_point(points, find_point(points, frame + 1) - 1);

    uint32_t shortest = UINT32_MAX;
    uint32_t latest = 0;
    for (const double beat : points.beats)
    {
        // The list may be unsorted, such as 1, 3, 2. get_frames_to_next_point takes the first entry that isn't in the
        // past. So it takes beat 3 too early, and never takes beat 2. To be consistent, ignore beat 2 here too.
        latest = std::max(latest, velmo_theme_get_beat_frame(points.theme, beat));
        shortest = std::min(shortest, velmo_theme_subtract_frames(points.theme, frame, latest));
    }
    return shortest;
}

uint32_t velmo_theme_get_pickup_frames(const velmo_place& place, uint32_t preset)
{
    const double beats = velmo_place_get_option(place, velmo_option_pickup, preset, 0.0);
    const uint32_t frames = velmo_round_frames_down(beats * velmo_theme_get_frames_per_beat(place.theme));
    return beats > shortest_beats ? frames % place.theme->length : 0;
}

} // namespace

uint32_t velmo_mixer_get_frames_until_agility_point(const velmo_place& place, uint32_t cursor, uint32_t start_offset,
                                                    uint32_t preset, uint32_t* pickup)
{
    uint64_t earliest = start_offset;
    if (pickup)
        earliest += * pickup = velmo_theme_get_pickup_frames(place, preset);
    const uint32_t frame = velmo_theme_add_frames(place.theme, cursor, earliest);
    return velmo_saturate_frames(uint64_t{start_offset} + get_frames_to_next_point(find_grid(place, preset), frame));
}

uint32_t velmo_mixer_get_absolute_agility_point_frame_on_or_before_theme_cursor(const velmo_place& place,
                                                                                uint32_t cursor, uint32_t preset)
{
    const uint64_t back = uint64_t{get_frames_since_last_point(find_grid(place, preset), cursor)} +
                          velmo_theme_get_pickup_frames(place, preset);
    return back < place.theme->length ? velmo_theme_subtract_frames(place.theme, cursor, back) : cursor;
}

uint32_t velmo_source_get_frames_until_switch(const velmo_place& source, uint32_t cursor,
                                              const velmo_transition& transition)
{
    uint32_t pickup = 0;
    return velmo_mixer_get_frames_until_agility_point(transition.key_for(source), cursor, transition.frame_offset,
                                                      transition.preset,
                                                      velmo_track_is_loop(source.track) ? nullptr : &pickup);
}
