/*
 * Converts the start bars of a variation's segments into frames of the theme and searches them for
 * the segment that plays at a frame or comes next. The choice of a switch point builds on these
 * lookups: it steps from segment to segment and reads the stored silences of their audio files.
 * Its offsets are 64-bit distances from `position`, and are turned into frames of the theme before
 * a lookup. The lookups are binary searches, so the segments must be sorted by start bar.
 */
#include "music/velmo_segment_search.h"

#include "midi/velmo_midi_file.h"
#include "mixer/velmo_mixer.h"
#include "music/velmo_musical_time.h"
#include "music/velmo_track.h"
#include "streaming/velmo_audio_file.h"

#include <algorithm>
#include <optional>

namespace
{

constexpr uint32_t shortest_search = 100;

uint32_t get_start_frame(const velmo_theme* theme, const velmo_audio_segment& segment)
{
    return velmo_theme_get_bar_frame(theme, segment.start_bar);
}

/// Returns the first segment that starts at or after the frame, or the end of the list if there is none.
const velmo_audio_segment* find_first_from(const velmo_place& source, uint32_t frame)
{
    return std::ranges::lower_bound(source.variation->segments, frame, {},
                                    [&](const velmo_audio_segment& segment)
                                    { return get_start_frame(source.theme, segment); });
}

// An audio file that couldn't be opened has the length UINT64_MAX, so it doesn't count as ended. A
// MIDI segment has ended when the frame of its last event is reached, or if it has no events.
bool has_ended(const velmo_theme* theme, const velmo_segment_distance& found, uint32_t frame)
{
    if (found.segment->audio_file)
        return found.frames >= velmo_audio_file_get_length_in_mixer_frames(found.segment->audio_file);
    const velmo_midi_event* last = velmo_vector_back(&found.segment->midi_file->events);
    return !last || frame >= velmo_segment_get_event_frame(theme, found.segment, *last);
}

/// Finds the last silence in a part of a segment. The part begins at `frame`, and is `length` frames long. If
/// `wants_end` is true, returns the end of the silence, otherwise its beginning. Both are counted in frames from
/// `frame`. Returns an empty value if there is no silence.
std::optional<uint64_t> find_silence(const velmo_place& source, uint32_t frame, uint64_t length, bool wants_end)
{
    const velmo_segment_distance current = velmo_theme_get_current_segment(source, frame);
    if (!current.segment)
        return {};

    // The silences of a file are stored in whole milliseconds, so compare milliseconds here.
    const uint64_t rate = source.theme->mixer->sample_rate;
    // Round up, so that converting back can't give a frame before `current.frames`, and the
    // unsigned subtraction below can't wrap. For example, at 48000 Hz, frame 100 becomes 3 ms. If
    // `length` is 480, `last` is 13 ms. A silence from 5 to 9 ms then gives 240 - 100 = 140 as its
    // beginning, or 432 - 100 = 332 as its end.
    const uint64_t first = (current.frames * uint64_t{1000} + rate - 1) / rate;
    const uint64_t last = first + length * 1000 / rate;
    std::optional<uint64_t> found;
    for (const velmo_silent_section& silence : current.segment->audio_file->silent_sections)
    {
        const uint64_t start = silence.start_milliseconds;
        const uint64_t end = start + silence.length_milliseconds;
        // Stopping here requires that the silences are sorted by their start. Later matches
        // replace earlier ones, so the last silence wins.
        if (start > last)
            break;
        if (end >= first)
            found = (wants_end ? std::min(end, last) : std::max(start, first)) * rate / 1000 - current.frames;
    }
    return found;
}

uint64_t find_start(const velmo_place& source, uint32_t position, uint64_t from, uint64_t to)
{
    const auto frame_at = [&](uint64_t offset) { return velmo_theme_add_frames(source.theme, position, offset); };

    bool is_on_segment_start = false;
    uint64_t next = from + velmo_theme_get_next_segment(source, frame_at(from)).frames;
    // Moves `from` to the last segment start before `to`, if there is one. For example, with
    // segment starts at 300 and 700 and a range from 0 to 1000, `from` becomes 300, then 700.
    for (; next < to; next += velmo_theme_get_frames_to_following_segment(source, frame_at(next)))
    {
        from = next;
        is_on_segment_start = true;
    }
    if (to - from < shortest_search)
        return from;
    if (const std::optional<uint64_t> end = find_silence(source, frame_at(from), to - from, true))
        return from + *end;
    return is_on_segment_start ? from : to;
}

uint64_t find_stop(const velmo_place& source, uint32_t position, uint64_t from, uint64_t to)
{
    uint64_t stop = to;
    while (from < to)
    {
        const uint32_t frame = velmo_theme_add_frames(source.theme, position, from);
        // Split the range at segment starts, because find_silence only knows the silences of one
        // segment. The length is at least 1, so the loop always ends.
        const uint64_t length = std::min(velmo_theme_get_frames_to_following_segment(source, frame), to - from);
        if (const std::optional<uint64_t> beginning = find_silence(source, frame, length, false))
            stop = from + *beginning;
        from += length;
    }
    return stop;
}

} // namespace

uint64_t velmo_audio_file_get_length_in_mixer_frames(const velmo_audio_file* file)
{
    // Calculate with integers. Converting to seconds first would lose the last frame of some files.
    return file->has_facts ? uint64_t{file->facts.length} * file->mixer->sample_rate / file->facts.sample_rate
                           : UINT64_MAX;
}

uint32_t velmo_segment_get_event_frame(const velmo_theme* theme, const velmo_audio_segment* segment,
                                       const velmo_midi_event& event)
{
    const double quarter_notes = static_cast<double>(event.time) / segment->midi_file->ticks_per_quarter_note;
    // Beats start at 1 and depend on the denominator. If it is 8, an event two quarter notes after
    // the start is at beat 1 + 2 * 8 / 4 = 5. Start bar 0 is treated as bar 1.
    const velmo_bars_and_beats place{std::max<uint32_t>(segment->start_bar, 1),
                                     1 + quarter_notes * theme->denominator / 4};
    const double beat = velmo_theme_convert_bars_and_beats_to_absolute_beat(theme, place);
    return velmo_round_frames_up(velmo_theme_convert_absolute_beat_to_absolute_frame(theme, beat));
}

uint32_t velmo_segment_get_end_frame(const velmo_theme* theme, const velmo_audio_segment* segment)
{
    return velmo_theme_get_bar_frame(theme, uint32_t{segment->start_bar} + segment->length_in_bars);
}

velmo_segment_distance velmo_theme_get_current_segment(const velmo_place& source, uint32_t frame)
{
    const velmo_vector<velmo_audio_segment>& segments = source.variation->segments;
    if (!velmo_track_is_loop(source.track))
        return {velmo_vector_front(&segments)};

    // Searching from the next frame finds the first segment that starts after `frame`. The segment
    // before it is then the last one that has started, even if it starts exactly on `frame`.
    const velmo_audio_segment* later = find_first_from(source, frame + 1);
    if (later == segments.begin() || frame > velmo_segment_get_end_frame(source.theme, later - 1))
        return {};
    const velmo_segment_distance found{later - 1, frame - get_start_frame(source.theme, later[-1])};
    return has_ended(source.theme, found, frame) ? velmo_segment_distance{} : found;
}

velmo_segment_distance velmo_theme_get_next_segment(const velmo_place& source, uint32_t frame)
{
    const velmo_vector<velmo_audio_segment>& segments = source.variation->segments;
    if (!velmo_track_is_loop(source.track) || segments.size == 0)
        return {};
    const velmo_audio_segment* next = find_first_from(source, frame);
    if (next == segments.end())
        next = segments.begin();
    // After wrapping to the first segment, its start can lie before `frame`, so a plain unsigned
    // subtraction wouldn't do.
    return {next, velmo_theme_subtract_frames(source.theme, get_start_frame(source.theme, *next), frame)};
}

uint64_t velmo_theme_get_frames_to_following_segment(const velmo_place& source, uint32_t frame)
{
    return uint64_t{1} + velmo_theme_get_next_segment(source, velmo_theme_add_frames(source.theme, frame, 1)).frames;
}

uint32_t velmo_variation_get_switch_point_from_analysis_data(const velmo_place& source, uint32_t position,
                                                             uint32_t search_start, uint32_t agility_offset,
                                                             bool starting)
{
    // The subtraction is unsigned, so `search_start` must not be greater than `agility_offset`. A
    // range of fewer than 100 frames isn't searched.
    if (agility_offset - search_start < shortest_search || source.variation->segments.size == 0)
        return agility_offset;
    return velmo_saturate_frames((starting ? find_start : find_stop)(source, position, search_start, agility_offset));
}
