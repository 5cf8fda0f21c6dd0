/*
 * Plays a loop or a stinger from up to two open segment files and shapes its volume with fades.
 * Preparing a blender chooses the switch point and opens the file that is heard there. Fading away
 * chooses a new switch point and fades from the volume reached so far. Rendering mixes the files
 * into a pool buffer, applies the fade, and then moves the position on by one block.
 * `switch_offset` is relative to the current block, so a blender that isn't idle must be rendered
 * once for each block to stay in time.
 */
#include "music/velmo_audio_segment_blender.h"

#include "dsp/velmo_approx_sin.h"
#include "mixer/velmo_mixer.h"
#include "music/velmo_musical_time.h"
#include "music/velmo_segment_search.h"
#include "music/velmo_sources.h"
#include "music/velmo_track.h"
#include "music/velmo_transition_option.h"
#include "runtime/velmo_utilities.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

namespace
{

using blender_type = velmo_audio_segment_blender;
using enum velmo_blender_state;

constexpr double default_fade_milliseconds = 50;
/// The length of a fade if the switch point was moved into a silence or to the start of a segment.
constexpr uint32_t short_fade_frames = 50;
/// A loop only begins in the middle of a segment if the next segment is at least this many frames away. Otherwise, the
/// loop begins with the next segment.
constexpr uint32_t min_frames_before_next_segment = 4;
constexpr double inaudible_volume = 1e-5;
constexpr float silence_threshold = 9.999e-5f;
/// A fade ends early after 1/50 of a second of silence.
constexpr uint32_t silences_per_second = 50;

velmo_mixer* mixer_of(const blender_type* blender)
{
    return blender->source.theme->mixer;
}

bool is_loop(const blender_type* blender)
{
    return velmo_track_is_loop(blender->source.track);
}

uint32_t get_frame_at(const blender_type* blender, uint64_t offset)
{
    return velmo_theme_add_frames(blender->source.theme, blender->position, offset);
}

uint32_t get_fade_frames(const blender_type* blender, const velmo_transition& transition, bool crossfade)
{
    const velmo_place& own = blender->source;
    // A source keeps its own fade times only if the transition allows it and the source's option
    // to follow the theme is false. That option defaults to true, so by default the override place
    // decides.
    const bool keeps_own = transition.use_own_key &&
                           !velmo_place_get_option(own, velmo_option_follow_theme_fades, transition.preset, true);
    const velmo_transition_option_id alone =
        blender->state == starting ? velmo_option_fade_in_time : velmo_option_fade_out_time;
    const double milliseconds = velmo_place_get_option(keeps_own ? own : transition.key_for(own),
                                                       crossfade ? velmo_option_crossfade_time : alone,
                                                       transition.preset, default_fade_milliseconds);
    // The minimum of 1 ms also keeps the divisor in place_switch_point above zero: at 48000 Hz it
    // gives 48 frames, and the default of 50 ms gives 2400.
    return velmo_round_frames_down(mixer_of(blender)->sample_rate * std::max(milliseconds, 1.0) / 1000);
}

/// Calculates the fade and the switch point, which is the frame at which the fade begins. The `state` of the blender
/// must be `starting` or `stopping`.
void place_switch_point(blender_type* blender, const velmo_transition& transition, bool crossfade)
{
    const uint32_t agility_offset =
        velmo_source_get_frames_until_switch(blender->source, blender->position, transition);
    blender->switch_offset = agility_offset;
    // A stinger keeps `fade_frames` at 0, so fade_block switches it straight to full volume.
    if (!is_loop(blender))
        return;

    if (!velmo_place_get_option(transition.key_for(blender->source), velmo_option_exact_switch, transition.preset,
                                false))
        blender->switch_offset = velmo_variation_get_switch_point_from_analysis_data(
            blender->source, blender->position, transition.frame_offset, agility_offset, blender->state == starting);
    // If the analysis moved the switch point, the offsets differ and the short fade is enough.
    // Otherwise the fade time comes from the options.
    blender->fade_frames =
        blender->switch_offset == agility_offset ? get_fade_frames(blender, transition, crossfade) : short_fade_frames;
    // The step starts from the current volume, so an interrupted fade continues without a jump.
    // Over 2400 frames, a fade-in from 0 adds 1/2400 per frame, and a fade-out from 0.4 subtracts
    // 0.4/2400.
    blender->volume_step = ((blender->state == starting ? 1 : 0) - blender->volume) / blender->fade_frames;
    blender->silent_frames = 0;
}

// Hands the current file over to `previous_file`, where it can play to its end. The older file
// must be closed first and the new one opened last, or an open cursor would be overwritten.
void start_segment(blender_type* blender, const velmo_audio_segment* segment, uint32_t frame)
{
    velmo_segment_cursor_close(&blender->previous_file);
    blender->previous_file = blender->current_file;
    velmo_segment_cursor_open(&blender->current_file, segment->audio_file, frame);
}

/// Finds the file that must begin to play at the switch point, and opens it now, so that its beginning is loaded in
/// time.
void enter(blender_type* blender)
{
    const uint32_t frame = get_frame_at(blender, blender->switch_offset);
    // This countdown starts at the switch point, not at the block, so it isn't reduced while the
    // blender waits. For a stinger it is so large that counting down doesn't bring up a second
    // segment.
    blender->frames_to_next_segment =
        is_loop(blender) ? velmo_theme_get_frames_to_following_segment(blender->source, frame) : UINT64_MAX;
    const velmo_segment_distance current = velmo_theme_get_current_segment(blender->source, frame);
    // If the next segment is 3 frames away, nothing is opened here. read_block then leaves those 3
    // frames silent and opens the next segment when the countdown reaches 0.
    if (current.segment && blender->frames_to_next_segment >= min_frames_before_next_segment)
        start_segment(blender, current.segment, current.frames);
}

void start_segment_if_due(blender_type* blender, uint32_t frame)
{
    if (blender->frames_to_next_segment > 0)
        return;
    // The countdown is also set to 0 when the variation changes, and the new variation may have no
    // segment at this frame. In that case the current file simply plays on.
    if (const velmo_segment_distance next = velmo_theme_get_next_segment(blender->source, frame); next.frames == 0)
        start_segment(blender, next.segment, 0);
    // read_block uses this value as an upper limit for the length of a part, so it must be above
    // zero for the loop to advance.
    blender->frames_to_next_segment = velmo_theme_get_frames_to_following_segment(blender->source, frame);
}

/// Reads a block in parts, because a segment may start, or the theme may begin again, in the middle of the block. At
/// first, `mix` describes the whole block. Then this function changes it for each part.
velmo_result read_block(blender_type* blender, velmo_segment_mix* mix)
{
    const uint8_t channels = mixer_of(blender)->channels;
    float* const block = mix->output;
    const uint32_t block_frames = mix->frames;
    // While the blender is starting, the frames before the switch point are skipped and keep the
    // silence written by play_block.
    for (uint32_t offset = blender->state == starting ? blender->switch_offset : 0; offset < block_frames;
         offset += mix->frames)
    {
        const uint32_t frame = get_frame_at(blender, offset);
        const uint32_t frames_to_wrap = blender->source.theme->length - frame;
        start_segment_if_due(blender, frame);

        mix->output = block + offset * channels;
        // Suppose a block has 512 frames, the theme ends after 100, and the next segment begins
        // after 300. The parts then have 100, 200 and 212 frames, if no other segment begins in
        // between.
        mix->frames =
            std::min({block_frames - offset, frames_to_wrap, velmo_saturate_frames(blender->frames_to_next_segment)});
        // Calculated for each part, because the source may change to another variation at the end
        // of the theme.
        mix->gain = static_cast<float>(velmo_decibels_to_linear(velmo_source_get_total_volume(blender->source)));
        for (velmo_segment_cursor* cursor : {&blender->current_file, &blender->previous_file})
            if (const velmo_result result = velmo_segment_cursor_mix(cursor, mix))
                return result;

        blender->frames_to_next_segment -= mix->frames;
        if (mix->frames == frames_to_wrap && blender->progression)
        {
            // The new variation begins at frame 0 of the theme. Setting the countdown to 0 makes
            // the next part look for a segment there instead of waiting for one of the old
            // variation.
            velmo_source_take_next_variation(&blender->source, blender->progression);
            blender->frames_to_next_segment = 0;
        }
    }
    return velmo_success;
}

/// Returns the peak of the samples before the gain was applied.
float apply_fade_gain(std::span<float> samples, double volume)
{
    const float sine = velmo_approx_sin(volume);
    float peak = 0;
    for (float& sample : samples)
    {
        peak = std::max(peak, std::abs(sample));
        sample *= sine * sine;
    }
    return peak;
}

/// Applies the fade frame by frame. Returns the samples that remain after the end of the fade.
std::span<float> run_fade(blender_type* blender, std::span<float> samples, bool counts_silence)
{
    const velmo_mixer* mixer = mixer_of(blender);
    const uint32_t longest_silence = mixer->sample_rate / silences_per_second;
    for (; !samples.empty() && blender->fade_frames > 0; samples = samples.subspan(mixer->channels))
    {
        --blender->fade_frames;
        // The peak is taken before the fade gain, so a quiet stage of the fade itself doesn't
        // count as silence. At 48000 Hz, 960 silent frames without a louder one in between end the
        // fade.
        if (apply_fade_gain(samples.first(mixer->channels), blender->volume) > silence_threshold)
            blender->silent_frames = 0;
        else if (counts_silence && ++blender->silent_frames >= longest_silence)
            blender->fade_frames = 0;
        blender->volume = std::clamp(blender->volume + blender->volume_step, 0.0, 1.0);
    }
    return samples;
}

void fade_block(blender_type* blender, std::span<float> block, bool counts_silence)
{
    // If the switch point lies beyond this block, the whole block counts as before the switch.
    // run_fade then gets no samples, and the fade waits for a later block.
    const size_t before_switch = std::min(size_t{blender->switch_offset} * mixer_of(blender)->channels, block.size());
    // A loop that was told to stop during its fade-in, for example at 0.4, holds that volume until
    // its new switch point.
    if (blender->volume < 1)
        apply_fade_gain(block.first(before_switch), blender->volume);
    const std::span<float> after_fade = run_fade(blender, block.subspan(before_switch), counts_silence);
    if (blender->fade_frames > 0)
        return;

    if (blender->state == stopping)
    {
        // The files were read for the whole block, so the samples after the end of the fade must
        // be cleared. The block itself is still returned, although the blender is idle from now
        // on.
        std::ranges::fill(after_fade, 0.0f);
        velmo_audio_segment_blender_reset(blender);
        return;
    }
    // Setting the volume to exactly 1 also covers a fade that silence ended early, and a stinger,
    // which has no fade.
    blender->volume = 1;
    blender->state = playing;
}

velmo_result play_block(blender_type* blender, velmo_buffer** output)
{
    velmo_mixer* mixer = mixer_of(blender);
    velmo_buffer* block = velmo_mixer_get_buffer(mixer);
    velmo_buffer* scratch = velmo_mixer_get_buffer(mixer);
    if (!block || !scratch)
        return velmo_error_unknown;

    velmo_buffer_silence(block);
    velmo_segment_mix mix{velmo_buffer_get(block), velmo_buffer_get(scratch), mixer->current_frames_per_buffer};
    if (const velmo_result result = read_block(blender, &mix))
        return result;
    velmo_mixer_release_buffer(scratch);

    // Silence ends a fade early. But if frames weren't loaded in time, the silence isn't part of the music, so don't
    // count it.
    if (blender->state != playing)
        fade_block(blender, block->samples, !mix.is_incomplete);
    // A stinger is over once its file is closed. This check follows fade_block, which changes the
    // state from `starting` to `playing`.
    if (blender->state == playing && !is_loop(blender) && !velmo_segment_cursor_is_open(&blender->current_file))
        velmo_audio_segment_blender_reset(blender);
    *output = block;
    return velmo_success;
}

} // namespace

void velmo_audio_segment_blender_reset(blender_type* blender)
{
    velmo_segment_cursor_close(&blender->current_file);
    velmo_segment_cursor_close(&blender->previous_file);
    *blender = {};
}

// The steps depend on each other: place_switch_point reads the state, source and position, and
// enter needs the resulting `switch_offset`. `source` must not refer to this blender's own source,
// because the reset clears it before it is copied.
void velmo_audio_segment_blender_prepare(blender_type* blender, const velmo_place& source, uint32_t position,
                                         const velmo_transition& transition, bool crossfade,
                                         velmo_turn_progression progression)
{
    velmo_audio_segment_blender_reset(blender);
    *blender = {.state = starting, .source = source, .progression = progression, .position = position};
    place_switch_point(blender, transition, crossfade);
    enter(blender);
}

void velmo_audio_segment_blender_fade_away(blender_type* blender, const velmo_transition& transition, bool crossfade)
{
    if (blender->state == idle || (blender->state == starting && blender->volume <= inaudible_volume))
        return velmo_audio_segment_blender_reset(blender);
    // Must be set before place_switch_point, which reads the state to choose the fade time and the
    // target volume.
    blender->state = stopping;
    place_switch_point(blender, transition, crossfade);
}

// This is an upper limit, because silence may end the fade earlier.
uint32_t velmo_audio_segment_blender_get_frames_until_fade_complete(const blender_type* blender)
{
    return velmo_saturate_frames(uint64_t{blender->switch_offset} + blender->fade_frames);
}

uint32_t velmo_audio_segment_blender_get_frames_until_stinger_complete(const blender_type* blender)
{
    const uint32_t remaining = velmo_saturate_frames(velmo_segment_cursor_get_remaining_frames(&blender->current_file));
    return velmo_saturate_frames(uint64_t{remaining} + blender->switch_offset);
}

velmo_result velmo_audio_segment_blender_render(blender_type* blender, velmo_buffer** output)
{
    *output = nullptr;
    if (blender->state == idle)
        return velmo_success;

    const uint32_t frames = mixer_of(blender)->current_frames_per_buffer;
    // Until the block that contains the switch point, only the file is prepared and `output` stays
    // null. With blocks of 512 frames, an offset of 1300 becomes 788 and then 276, so the third
    // block starts the music at frame 276.
    if (blender->state == starting && blender->switch_offset >= frames)
        velmo_segment_cursor_prepare(&blender->current_file, 0);
    else if (const velmo_result result = play_block(blender, output))
        return result;

    if (blender->state != idle)
    {
        blender->position = get_frame_at(blender, frames);
        blender->switch_offset -= std::min(blender->switch_offset, frames);
    }
    return velmo_success;
}
