/*
 * Turns a request for a level number into sound on one track. velmo_track_set_level finds the
 * level, picks a variation and hands it to the track's MIDI stream or to a blender, whose blocks
 * velmo_track_render delivers. An audio loop keeps its newer music in blenders[0] and the music it
 * is leaving in blenders[1], while an audio stinger takes whichever blender is idle. Ask
 * velmo_track_can_change first, because velmo_track_set_level doesn't know the immediate flag.
 */
#include "music/velmo_track_playing.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"
#include "mixer/velmo_slot_tasks.h"
#include "music/velmo_theme.h"
#include "music/velmo_transition_option.h"

#include <algorithm>

namespace
{

using blender_type = velmo_audio_segment_blender;
constexpr auto is_idle = velmo_audio_segment_blender_is_idle;

int32_t get_playing_level_number(const velmo_track* track)
{
    // A loop that fades to silence was swapped into blenders[1], so blenders[0] is idle and the
    // result is 0. A start that is still pending counts as playing.
    if (!velmo_track_is_midi(track))
        return is_idle(track->blenders[0]) ? 0 : track->blenders[0].source.level->number;
    const velmo_midi_stream& stream = track->midi_stream;
    const bool has_current =
        stream.state != velmo_midi_stream_state::idle && stream.state != velmo_midi_stream_state::stopping;
    return has_current ? stream.current.source.level->number : 0;
}

/// Returns the number of the level that `rule` (a `velmo_level_rule`) selects, or 0 for silence. `lower` and `higher`
/// are the track's nearest levels below and above the `wanted` one. They are 0 if the track has no level there.
int32_t choose_level_number(int32_t rule, int32_t wanted, int32_t lower, int32_t higher, int32_t playing)
{
    switch (rule)
    {
    case velmo_level_rule_higher: return higher != 0 ? higher : lower;
    case velmo_level_rule_lower: return lower;
    case velmo_level_rule_nearest:
        // With levels 10 and 30, a wanted 18 gives 10, because 8 < 12, and 25 gives 30. At 20 the
        // distances are equal, and 30 wins only if it's already playing. Without the test for 0, a
        // wanted 40 would give silence instead of 30.
        if (higher == 0 || wanted - lower < higher - wanted)
            return lower;
        return wanted - lower > higher - wanted || playing == higher ? higher : lower;
    case velmo_level_rule_silence: return 0;
    default: return playing < wanted || lower == 0 ? lower : playing;
    }
}

bool is_pending_beyond_block(const velmo_mixer* mixer, const blender_type& blender)
{
    // With 480 frames per buffer, an offset of 479 falls in this block and can't be withdrawn, but
    // 480 belongs to the next one.
    return blender.state == velmo_blender_state::starting && blender.switch_offset >= mixer->current_frames_per_buffer;
}

bool can_audio_loop_change(const velmo_mixer* mixer, const velmo_track* track, bool immediate)
{
    const blender_type& newer = track->blenders[0];
    // change_audio_loop would move a start within this block to the older slot if that slot is
    // idle, so the refusal has to come from here.
    if (newer.state == velmo_blender_state::starting)
        return !immediate && is_pending_beyond_block(mixer, newer);
    // Either the newer music can move to the free older slot, or the newer slot is free while
    // older music still fades out. An immediate event waits for that fade to end.
    return is_idle(track->blenders[1]) || (is_idle(newer) && !immediate);
}

velmo_place with_next_variation(velmo_place place, uint32_t position, uint32_t preset)
{
    place.variation = &place.level->variations[velmo_level_get_next_variation_index(place, position, preset)];
    return place;
}

velmo_turn_progression find_turn_progression(const velmo_place& level, uint32_t preset)
{
    if (velmo_level_has_silent_variations(level.level) ||
        !velmo_place_get_option(level, velmo_option_progress_each_turn, preset, false))
        return {};
    return velmo_place_get_option(level, velmo_option_variation_progression, preset, velmo_progression_shuffle);
}

velmo_level_change play_stinger(const velmo_place& level, const velmo_transition& transition, uint32_t* position)
{
    velmo_track* track = level.track;
    blender_type* blender = std::ranges::find_if(track->blenders, is_idle);
    // MIDI doesn't use the blenders, so the lack of an idle one matters only for audio.
    if (!level.level || (!velmo_track_is_midi(track) && blender == track->blenders.end()))
        return {.source = level};

    uint32_t start = position ? *position : level.theme->cursor;
    const velmo_place source = with_next_variation(level, start, transition.preset);
    // The variation has to be chosen first, because the transition key depends on it. Storing the
    // result in *position makes the theme and the stinger begin at the same frame.
    if (position)
        start = *position = velmo_mixer_get_absolute_agility_point_frame_on_or_before_theme_cursor(
            transition.key_for(source), start, transition.preset);

    if (velmo_track_is_midi(track))
        return {true, source, velmo_midi_stream_prepare(&track->midi_stream, source, start, transition, {})};
    velmo_audio_segment_blender_prepare(blender, source, start, transition, false, {});
    return {true, source, velmo_audio_segment_blender_get_frames_until_fade_complete(blender)};
}

velmo_level_change change_audio_loop(const velmo_place& source, bool is_playable, const velmo_transition& transition,
                                     velmo_turn_progression progression)
{
    blender_type& newer = source.track->blenders[0];
    blender_type& older = source.track->blenders[1];
    const uint32_t cursor = source.theme->cursor;
    // The same source is already at the theme's cursor, so there's nothing to restart.
    if (is_playable && newer.state != velmo_blender_state::stopping && newer.source == source &&
        newer.position == cursor)
        return {true, source, velmo_audio_segment_blender_get_frames_until_fade_complete(&newer)};

    // This start hasn't been heard yet, so it's dropped without a fade, and the older music stays
    // in its slot.
    if (is_pending_beyond_block(source.theme->mixer, newer))
        velmo_audio_segment_blender_reset(&newer);
    if (!is_idle(newer))
    {
        // Both slots are in use, so the change isn't taken.
        if (!is_idle(older))
            return {.source = source};
        std::swap(newer, older);
    }

    // A change from or to silence has music on one side only, so it isn't a crossfade.
    const bool crossfade = is_playable && !is_idle(older);
    if (is_playable)
        velmo_audio_segment_blender_prepare(&newer, source, cursor, transition, crossfade, progression);
    velmo_audio_segment_blender_fade_away(&older, transition, crossfade);
    return {true, source, velmo_audio_segment_blender_get_frames_until_fade_complete(is_playable ? &newer : &older)};
}

velmo_level_change change_loop(const velmo_place& level, const velmo_transition& transition)
{
    const uint32_t cursor = level.theme->cursor;
    const velmo_place source = level.level ? with_next_variation(level, cursor, transition.preset) : level;
    // A variation without segments is treated like silence: the current music ends.
    const bool is_playable = source.variation && source.variation->segments.size > 0;
    // The options are looked up for level and not for source, so those of the newly chosen
    // variation don't affect the progression.
    const velmo_turn_progression progression =
        is_playable ? find_turn_progression(level, transition.preset) : std::nullopt;
    if (!velmo_track_is_midi(level.track))
        return change_audio_loop(source, is_playable, transition, progression);

    velmo_midi_stream* stream = &level.track->midi_stream;
    return {true, source,
            is_playable ? velmo_midi_stream_prepare(stream, source, cursor, transition, progression)
                        : velmo_midi_stream_silence(stream, cursor, transition)};
}

} // namespace

uint32_t velmo_track_absolute_level_to_level_index(const velmo_place& place, int32_t level_number, uint32_t preset)
{
    if (level_number == 0)
        return 0;
    const velmo_vector<velmo_level>& levels = place.track->levels;
    // The levels must be sorted by ascending number. With 10, 20 and 30, a request for 25 finds 30
    // here, and lower becomes 20 below.
    const velmo_level* next = std::ranges::lower_bound(levels, level_number, {}, &velmo_level::number);
    int32_t chosen = next != levels.end() ? next->number : 0;
    if (chosen != level_number)
    {
        const int32_t rule = velmo_place_get_option(place, velmo_option_level_rule, preset, velmo_level_rule_towards);
        const int32_t lower = next != levels.begin() ? next[-1].number : 0;
        chosen = choose_level_number(rule, level_number, lower, chosen, get_playing_level_number(place.track));
    }
    // For silence, chosen is 0. This relies on no level having that number.
    return velmo_find_position(levels, [chosen](const velmo_level& level) { return level.number == chosen; });
}

bool velmo_track_can_change(const velmo_mixer* mixer, const velmo_track* track, bool immediate)
{
    switch (track->type)
    {
    case velmo_track_type_audio_loop: return can_audio_loop_change(mixer, track, immediate);
    case velmo_track_type_audio_stinger: return std::ranges::any_of(track->blenders, is_idle);
    case velmo_track_type_midi_loop:
        return !immediate || track->midi_stream.state == velmo_midi_stream_state::idle ||
               track->midi_stream.state == velmo_midi_stream_state::playing;
    default: return true;
    }
}

velmo_level_change velmo_track_set_level(const velmo_place& place, int32_t level_number,
                                         const velmo_transition& transition, uint32_t* position)
{
    velmo_place level = place;
    // If the position is 0, level.level keeps its value from place. The caller must therefore pass
    // a place without a level, or a request for silence would play that level.
    if (const uint32_t level_position =
            velmo_track_absolute_level_to_level_index(place, level_number, transition.preset))
        level.level = &place.track->levels[level_position - 1];
    return velmo_track_is_loop(place.track) ? change_loop(level, transition)
                                            : play_stinger(level, transition, position);
}

velmo_result velmo_track_render(velmo_track* track, velmo_buffer** element)
{
    for (blender_type& blender : track->blenders)
    {
        velmo_buffer* block = nullptr;
        // An error ends the loop at once, but blocks that were delivered before it stay in
        // *element.
        if (const velmo_result result = velmo_audio_segment_blender_render(&blender, &block))
            return result;
        if (block)
            velmo_mixer_deliver_buffer(block, element);
    }
    return velmo_success;
}

void velmo_track_reset_runtime_state(velmo_track* track)
{
    for (blender_type& blender : track->blenders)
        velmo_audio_segment_blender_reset(&blender);
    track->midi_stream = {};
}
