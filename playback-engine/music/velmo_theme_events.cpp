#include "music/velmo_theme_events.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"
#include "music/velmo_event.h"
#include "music/velmo_musical_time.h"
#include "music/velmo_track_group.h"
#include "music/velmo_track_playing.h"

#include <algorithm>

namespace
{

/// An event that is being carried out in several steps. If a step needs time, it increases `transition.frame_offset`,
/// so that the next steps take effect later.
struct change
{
    velmo_mixer* mixer;
    const velmo_event& event;
    velmo_theme* from;
    velmo_theme* to;
    velmo_track* stinger; ///< A track of the theme `from`. May be null.
    velmo_transition transition;
};

bool is_immediate(const velmo_event& event)
{
    return (event.flags & velmo_event_flag_immediate) != 0;
}

bool is_selected(const change& c, const velmo_track& track)
{
    const uint32_t index = velmo_vector_index_of(&c.to->tracks, &track);
    if (c.event.type == velmo_event_type_track)
        return index == static_cast<uint32_t>(c.event.track);
    return c.event.tracks < 0 || velmo_track_group_find_member(&c.mixer->track_groups[c.event.tracks], index) != 0;
}

/// Returns null if the theme has no stinger track with this index. This can happen because an event can overtake an
/// earlier event that is still waiting to change the theme. The index then refers to a track of the new theme, but the
/// old theme is still playing.
velmo_track* find_stinger(const velmo_theme* theme, int32_t index)
{
    velmo_track* track = velmo_vector_find_at(&theme->tracks, index);
    return track && !velmo_track_is_loop(track) ? track : nullptr;
}

bool can_loops_change(const change& c, const velmo_theme* theme, bool selected_only)
{
    const auto refuses = [&](const velmo_track& track)
    {
        return velmo_track_is_loop(&track) && (!selected_only || is_selected(c, track)) &&
               !velmo_track_can_change(c.mixer, &track, is_immediate(c.event));
    };
    return std::ranges::none_of(theme->tracks, refuses);
}

/// If the level is lower than the lowest level of the stinger track, plays the lowest one, because a stinger is never
/// silent.
velmo_place play_stinger(velmo_theme* theme, velmo_track* track, int32_t level, const velmo_transition& transition,
                         uint32_t* position)
{
    return velmo_track_set_level({theme, track}, std::max(level, track->levels[0].number), transition, position).source;
}

/// Plays the stinger, and delays the change until the stinger's agility point, which is the frame at which the music
/// may change. The stinger can begin a few beats before this point. If the mixer is just starting, also moves the theme
/// back to the frame at which the stinger begins, so that the stinger is heard at once.
void play_stinger_before_change(change* c, bool starting)
{
    if (c->stinger->levels.size == 0)
        return;
    velmo_theme* theme = c->from;
    velmo_transition& transition = c->transition;
    const uint32_t cursor = theme->cursor;
    const velmo_place source =
        play_stinger(theme, c->stinger, c->event.level, transition, starting ? &theme->cursor : nullptr);

    uint32_t pickup = 0;
    const uint64_t frames =
        starting ? uint64_t{transition.frame_offset} + velmo_theme_subtract_frames(theme, cursor, theme->cursor)
                 : velmo_mixer_get_frames_until_agility_point(source, cursor, transition.frame_offset,
                                                              transition.preset, &pickup);
    transition.frame_offset = velmo_saturate_frames(frames + pickup);
}

uint32_t get_frames_until_agility_point(const change& c, velmo_theme* theme)
{
    return velmo_mixer_get_frames_until_agility_point({theme}, theme->cursor, c.transition.frame_offset,
                                                      c.transition.preset, nullptr);
}

/// Uses the transition options of the theme instead of those of the track. So all tracks change at the same time when
/// the theme changes.
void set_level_with_theme(const change& c, velmo_theme* theme, velmo_track* track, int32_t level)
{
    const velmo_place key{theme};
    velmo_transition transition = c.transition;
    transition.override_key = &key;
    velmo_track_set_level({theme, track}, level, transition, nullptr);
}

void leave_theme(change* c)
{
    c->mixer->outgoing_theme = c->mixer->current_theme;
    c->mixer->outgoing_theme_position = c->from->cursor;
    if (c->stinger)
        play_stinger_before_change(c, false);
    for (velmo_track& track : c->from->tracks)
        if (velmo_track_is_loop(&track))
            set_level_with_theme(*c, c->from, &track, 0);
    if (!c->stinger)
        c->transition.frame_offset = get_frames_until_agility_point(*c, c->from);
}

uint32_t get_frame_of_bar(const change& c)
{
    return velmo_theme_get_bar_frame(c.to, c.event.bar) % c.to->length;
}

/// Sets the position of the new theme so that it reaches a certain frame exactly when the theme changes. If the event
/// has a bar, this is the beginning of the bar. Otherwise, it is the next agility point (a frame at which the music may
/// change) after the position of the old theme.
void set_cursor_of_new_theme(const change& c)
{
    velmo_theme* theme = c.to;
    uint32_t target = get_frame_of_bar(c);
    if (c.event.bar == 0)
    {
        theme->cursor = c.from->cursor < theme->length ? c.from->cursor : 0;
        target = velmo_theme_add_frames(theme, theme->cursor, get_frames_until_agility_point(c, theme));
    }
    theme->cursor = velmo_theme_subtract_frames(theme, target, c.transition.frame_offset);
}

void change_theme(change c)
{
    c.transition.use_own_key = c.from == c.to;
    leave_theme(&c);
    set_cursor_of_new_theme(c);
    c.mixer->current_theme = c.event.theme;

    for (velmo_track& track : c.to->tracks)
        if (velmo_track_is_loop(&track) && (is_selected(c, track) || c.from != c.to))
            set_level_with_theme(c, c.to, &track, is_selected(c, track) ? c.event.level : 0);
    c.mixer->frames_until_theme_change = get_frames_until_agility_point(c, c.to);
}

void change_level(change c, bool starting)
{
    if (starting)
        c.to->cursor = get_frame_of_bar(c);
    if (c.stinger)
        play_stinger_before_change(&c, starting);
    for (velmo_track& track : c.to->tracks)
        if (velmo_track_is_loop(&track) && is_selected(c, track))
            velmo_track_set_level({c.to, &track}, c.event.level, c.transition, nullptr);
}

velmo_transition make_transition(const velmo_mixer* mixer, const velmo_event& event)
{
    return {velmo_event_get_delay(mixer, event), static_cast<uint32_t>(event.preset)};
}

} // namespace

velmo_theme_event_outcome velmo_mixer_carry_out_theme_event(velmo_mixer* mixer, const velmo_event& event, bool starting)
{
    velmo_theme* from = &mixer->themes[mixer->current_theme];
    const change c{mixer,
                   event,
                   from,
                   &mixer->themes[event.theme],
                   find_stinger(from, event.stinger),
                   make_transition(mixer, event)};
    const bool is_stinger_ready = !c.stinger || velmo_track_can_change(mixer, c.stinger, is_immediate(event));

    if (starting || (c.from == c.to && event.bar == 0))
    {
        if (!is_stinger_ready || !can_loops_change(c, c.to, true))
            return velmo_theme_event_outcome::waits;
        change_level(c, starting);
    }
    else
    {
        if (!is_stinger_ready || !can_loops_change(c, c.to, false) || !can_loops_change(c, c.from, false))
            return velmo_theme_event_outcome::blocks_the_queue;
        change_theme(c);
    }
    return velmo_theme_event_outcome::done;
}

bool velmo_mixer_carry_out_stinger_event(velmo_mixer* mixer, const velmo_event& event)
{
    velmo_theme* theme = &mixer->themes[mixer->current_theme];
    velmo_track* track =
        find_stinger(theme, static_cast<int32_t>(velmo_find_by_name(theme->tracks, event.stinger_name)) - 1);
    if (!track || track->levels.size == 0)
        return true;
    if (!velmo_track_can_change(mixer, track, is_immediate(event)))
        return false;
    play_stinger(theme, track, event.level, make_transition(mixer, event), nullptr);
    return true;
}
