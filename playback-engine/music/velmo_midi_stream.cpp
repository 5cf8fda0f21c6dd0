#include "music/velmo_midi_stream.h"

#include "midi/velmo_midi_output.h"
#include "mixer/velmo_mixer.h"
#include "music/velmo_musical_time.h"
#include "music/velmo_segment_search.h"
#include "music/velmo_track.h"

#include <algorithm>

namespace
{

using description = velmo_midi_playback;
using enum velmo_midi_stream_state;

/// The outgoing source stops this many frames before the new source begins, so that its notes have ended by then.
constexpr uint32_t cut_margin = 2;

/// A range of frames, counted from the beginning of the block. `end` is the first frame after the range.
struct frame_range
{
    uint32_t first;
    uint32_t end;
    bool is_cut; ///< True if the source stops playing at `end`.
    bool is_outgoing;
};

std::span<const velmo_midi_event> get_events(const description& played)
{
    return played.segment->midi_file->events;
}

bool describes(const description& played, const velmo_place& source, uint32_t position)
{
    return played.source == source && played.position == position;
}

void end_segment(description* played, const velmo_midi_output& output, uint32_t offset)
{
    if (played->segment)
        velmo_midi_output_send_final_events(output, offset, get_events(*played).first(played->next_event));
    played->segment = nullptr;
    played->next_event = 0;
}

/// Sends the events of the segment that come before the frame `due`. `frame` and `due` are positions in the theme or,
/// for a stinger track, in the stinger. `offset` is the position in the block that corresponds to `frame`. After the
/// last event of the segment, ends the segment.
void send_events(description* played, const velmo_midi_output& output, uint32_t offset, uint64_t frame, uint64_t due)
{
    if (!played->segment)
        return;
    uint32_t last_offset = offset;
    for (const velmo_midi_event& event : get_events(*played).subspan(played->next_event))
    {
        const uint64_t event_frame = velmo_segment_get_event_frame(played->source.theme, played->segment, event);
        if (event_frame >= due)
            return;
        last_offset = offset + static_cast<uint32_t>(std::max(event_frame, frame) - frame);
        velmo_midi_output_send(output, last_offset, event);
        ++played->next_event;
    }
    end_segment(played, output, last_offset);
}

/// Plays until a segment starts or ends, the theme begins again, or the range `rest` ends. Returns the number of frames
/// that were played.
uint32_t play_loop_span(description* played, const velmo_midi_output& output, const frame_range& rest)
{
    const velmo_theme* theme = played->source.theme;
    const uint32_t frame = velmo_theme_add_frames(theme, played->position, rest.first);
    const velmo_segment_distance next = velmo_theme_get_next_segment(played->source, frame);
    if (next.frames == 0)
    {
        end_segment(played, output, rest.first);
        played->segment = next.segment;
    }

    const uint32_t limit = played->segment ? velmo_segment_get_end_frame(theme, played->segment) : theme->length;
    const uint32_t frames_to_limit = std::max(limit, frame + 1) - frame;
    const uint32_t frames =
        std::min({rest.end - rest.first, frames_to_limit, next.frames > 0 ? next.frames : UINT32_MAX});
    const bool is_at_limit = frames == frames_to_limit;

    // If an event is due on the first frame of a block, it is sent with the previous block. This is one frame early,
    // which can't be heard. So normally include the first frame after the range. But if the segment or the source ends
    // here, it must not send any more events.
    const bool includes_end = !is_at_limit && !rest.is_cut;
    send_events(played, output, rest.first, frame, uint64_t{frame} + frames + includes_end);
    if (is_at_limit)
        end_segment(played, output, rest.first + frames);
    if (frame + frames == theme->length && !rest.is_outgoing)
        velmo_source_take_next_variation(&played->source, played->progression);
    return frames;
}

void velmo_midi_stream_stream_variation(description* played, const velmo_midi_output& output, frame_range span)
{
    if (velmo_track_is_loop(played->source.track))
    {
        while (span.first < span.end)
            span.first += play_loop_span(played, output, span);
    }
    else
    {
        const uint64_t frame = played->played_frames;
        played->played_frames += span.end - span.first;
        send_events(played, output, span.first, frame, played->played_frames + !span.is_cut);
    }
    if (span.is_cut)
        end_segment(played, output, span.end);
}

/// Starts to play the source at the frame `offset` of the block. If a loop starts in the middle of a segment, sends the
/// controllers and pitch bends that are in effect at this point.
void enter(description* played, const velmo_midi_output& output, uint32_t offset)
{
    const velmo_theme* theme = played->source.theme;
    const uint32_t frame = velmo_theme_add_frames(theme, played->position, offset);
    const velmo_segment_distance current = velmo_theme_get_current_segment(played->source, frame);
    if (!velmo_track_is_loop(played->source.track))
        played->segment = current.segment;
    if (current.frames == 0 || frame == velmo_segment_get_end_frame(theme, current.segment))
        return;

    played->segment = current.segment;
    const std::span<const velmo_midi_event> events = get_events(*played);
    const auto is_past = [&](const velmo_midi_event& event)
    { return velmo_segment_get_event_frame(theme, current.segment, event) < frame; };
    played->next_event = static_cast<uint32_t>(std::ranges::partition_point(events, is_past) - events.begin());
    velmo_midi_output_send_initial_events(output, offset, events.first(played->next_event));
}

void play_outgoing(velmo_midi_stream* stream, const velmo_midi_output& output, uint32_t frames)
{
    const uint32_t cut = stream->switch_offset - (stream->switch_offset >= 2 * cut_margin ? cut_margin : 0);
    velmo_midi_stream_stream_variation(&stream->outgoing, output, {0, std::min(cut, frames), cut <= frames, true});
}

void play_current(velmo_midi_stream* stream, const velmo_midi_output& output, uint32_t frames)
{
    if (stream->state != playing)
        enter(&stream->current, output, stream->switch_offset);
    velmo_midi_stream_stream_variation(&stream->current, output, {stream->switch_offset, frames});
    const bool has_ended = !velmo_track_is_loop(stream->current.source.track) && !stream->current.segment;
    stream->state = has_ended ? idle : playing;
}

bool has_outgoing(const velmo_midi_stream* stream)
{
    return stream->state == switching || stream->state == stopping;
}

} // namespace

uint32_t velmo_midi_stream_prepare(velmo_midi_stream* stream, const velmo_place& source, uint32_t position,
                                   const velmo_transition& transition, velmo_turn_progression progression)
{
    if (stream->state == playing && describes(stream->current, source, position))
        return 0;
    const bool is_pending =
        (stream->state == start_pending || stream->state == switching) && describes(stream->current, source, position);
    if (!is_pending && has_outgoing(stream) && describes(stream->outgoing, source, position))
    {
        *stream = {.state = playing, .current = stream->outgoing};
        return 0;
    }

    // If the same change is requested again while it is pending, it must not happen earlier than planned.
    velmo_transition adjusted = transition;
    if (is_pending)
        adjusted.frame_offset = stream->switch_offset;
    stream->switch_offset = velmo_source_get_frames_until_switch(source, position, adjusted);

    if (stream->state == playing)
        stream->outgoing = stream->current;
    stream->state = stream->state == playing || has_outgoing(stream) ? switching : start_pending;
    stream->current = {.source = source, .progression = progression, .position = position};
    return stream->switch_offset;
}

uint32_t velmo_midi_stream_silence(velmo_midi_stream* stream, uint32_t position, const velmo_transition& transition)
{
    if (stream->state == playing)
        stream->outgoing = stream->current;
    else if (!has_outgoing(stream))
    {
        *stream = {};
        return 0;
    }
    stream->state = stopping;
    stream->switch_offset = velmo_source_get_frames_until_switch(stream->outgoing.source, position, transition);
    return stream->switch_offset;
}

void velmo_midi_stream_process(velmo_midi_stream* stream)
{
    if (stream->state == idle)
        return;
    const velmo_theme* theme = stream->current.source.theme;
    const velmo_track* track = stream->current.source.track;
    const velmo_mixer* mixer = theme->mixer;
    const velmo_generator* generator =
        track->output_generator ? &mixer->generators[track->output_generator - 1] : nullptr;
    if (!generator || velmo_generator_is_detached(generator))
        return;

    const velmo_midi_output output{generator->player, track->midi_port, track->midi_channel};
    const uint32_t frames = mixer->current_frames_per_buffer;
    if (has_outgoing(stream))
        play_outgoing(stream, output, frames);
    if (stream->switch_offset < frames)
    {
        if (stream->state == stopping)
            stream->state = idle;
        else
            play_current(stream, output, frames);
    }

    stream->switch_offset -= std::min(stream->switch_offset, frames);
    for (description* played : {&stream->current, &stream->outgoing})
        played->position = velmo_theme_add_frames(theme, played->position, frames);
}
