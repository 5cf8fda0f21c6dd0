/*
 * Describes sources in two ways. Sources that match a filter come from a search through the
 * places, whose visitor counts variations or stops at the wanted one. Active sources come from the
 * blenders and MIDI streams of the tracks; counting them and picking one by index share the same
 * walk, so both agree on the order. An index for an active source is only meaningful until
 * playback changes.
 */
#include "music/velmo_source_info.h"

#include "mixer/velmo_mixer.h"
#include "music/velmo_segment_search.h"
#include "music/velmo_theme.h"
#include "music/velmo_track.h"
#include "runtime/velmo_utilities.h"

namespace
{

struct active_source
{
    velmo_place source;
    uint32_t position;
    velmo_source_state state;
};

velmo_source_info describe(const velmo_place& source)
{
    // The result points into the variation's own list of segments instead of copying it, so it
    // mustn't be used after that list changes.
    const velmo_vector<velmo_audio_segment>* segments = &source.variation->segments;
    return {velmo_mixer_find_theme_by_handle(source.theme->mixer, source.theme) - 1,
            velmo_mixer_find_track_by_handle(source.theme, source.track) - 1,
            source.track->type,
            source.level->number,
            source.variation->number,
            velmo_vector_front(segments),
            segments->size};
}

velmo_source_state get_state(const velmo_mixer* mixer, const velmo_audio_segment_blender& blender)
{
    // A switch is pending until its offset lies within the current buffer. With 512 frames per
    // buffer, offset 513 is pending, but 512 isn't.
    const bool is_pending = blender.switch_offset > mixer->current_frames_per_buffer;
    if (blender.state == velmo_blender_state::starting)
        return is_pending ? velmo_source_state_start_pending : velmo_source_state_starting;
    if (blender.state == velmo_blender_state::stopping)
        return is_pending ? velmo_source_state_stop_pending : velmo_source_state_stopping;
    return velmo_source_state_playing;
}

template <typename Visit>
void visit_active_sources(const velmo_mixer* mixer, const velmo_track& track, Visit visit)
{
    for (const velmo_audio_segment_blender& blender : track.blenders)
        if (!velmo_audio_segment_blender_is_idle(blender))
            visit({blender.source, blender.position, get_state(mixer, blender)});

    using enum velmo_midi_stream_state;
    const velmo_midi_stream& stream = track.midi_stream;
    // While the stream is switching, both of its sources are visited: the current one as waiting
    // to start, and the outgoing one as waiting to stop. While it is stopping, only the outgoing
    // one is visited.
    if (stream.state != idle && stream.state != stopping)
        visit({stream.current.source, stream.current.position,
               stream.state == playing ? velmo_source_state_playing : velmo_source_state_start_pending});
    if (stream.state == switching || stream.state == stopping)
        visit({stream.outgoing.source, stream.outgoing.position, velmo_source_state_stop_pending});
}

/// Returns the number of sources that are playing. Stores the source at `index` in `wanted` if it exists and `wanted`
/// isn't null.
uint32_t velmo_mixer_enumerate_active_sources(const velmo_mixer* mixer, uint32_t index, active_source* wanted)
{
    uint32_t count = 0;
    const auto look = [&](const active_source& active)
    {
        // Counting goes on after the match, because the caller needs the total to tell whether
        // `index` was in range.
        if (count++ == index)
            velmo_store_if_not_null(wanted, active);
    };
    for (const velmo_theme& theme : mixer->themes)
        for (const velmo_track& track : theme.tracks)
            visit_active_sources(mixer, track, look);
    return count;
}

} // namespace

uint32_t velmo_mixer_get_source_count(velmo_mixer* mixer, const velmo_source_filter* filter)
{
    uint32_t count = 0;
    const auto add = [&](const velmo_place& place)
    {
        // The search also visits the mixer, themes, tracks and levels, which have no variation and
        // must not be counted.
        count += place.variation != nullptr;
        return true;
    };
    return filter && velmo_mixer_visit_places(mixer, *filter, false, add) == velmo_success ? count : 0;
}

velmo_result velmo_mixer_get_source_info(velmo_mixer* mixer, const velmo_source_filter* filter, uint32_t index,
                                         velmo_source_info* info)
{
    if (!filter)
        return velmo_error_invalidinput;
    velmo_place wanted;
    const auto look = [&](const velmo_place& place)
    {
        // The index only counts down at variations, so index 2 selects the third one.
        // `wanted.variation` stays null if there are too few.
        if (place.variation && index-- == 0)
            wanted = place;
        return !wanted.variation;
    };
    if (const velmo_result result = velmo_mixer_visit_places(mixer, *filter, false, look))
        return result;
    if (!wanted.variation)
        return velmo_error_invalidinput;
    velmo_store_if_not_null(info, describe(wanted));
    return velmo_success;
}

uint32_t velmo_mixer_get_active_source_count(velmo_mixer* mixer)
{
    return velmo_mixer_enumerate_active_sources(mixer, 0, nullptr);
}

velmo_result velmo_mixer_get_active_source_info(velmo_mixer* mixer, uint32_t index, velmo_active_source_info* info)
{
    if (!velmo_mixer_is_running(mixer))
        return velmo_error_notrunning;
    if (!info)
        return velmo_error_invalidinput;
    *info = {};
    active_source active;
    // `active` is only filled in if the index is in range, so don't read it before this check.
    if (index >= velmo_mixer_enumerate_active_sources(mixer, index, &active))
        return velmo_error_invalidinput;

    const velmo_source_info source = describe(active.source);
    // Both pointers belong to the same list, so their difference is the index of the segment: 2
    // for the third one. Between segments, or after the file of a loop's segment has ended, the
    // index is -1.
    const velmo_audio_segment* sounding = velmo_theme_get_current_segment(active.source, active.position).segment;
    *info = {source, active.state, sounding ? static_cast<int32_t>(sounding - source.segments) : -1};
    return velmo_success;
}
