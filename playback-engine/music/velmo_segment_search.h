// Which segment of a source sounds at a frame of its theme, which comes next, and where a switch is least heard.
// Audio thread, under the mixer lock: no allocation, no files.
#pragma once

#include "music/velmo_place.h"

#include <cstdint>

struct velmo_midi_event;

/// A segment, or null, and how far its start is from the frame that was asked about.
struct velmo_segment_distance
{
    const velmo_audio_segment* segment;
    uint32_t frames;
};

/// In the mixer's frames. A file that hasn't been opened never ends: reading it will tell why.
uint64_t velmo_audio_file_get_length_in_mixer_frames(const velmo_audio_file* file);
/// The frame of the theme at which an event of a MIDI segment is due; for a stinger, counted from its start.
uint32_t velmo_segment_get_event_frame(const velmo_theme* theme, const velmo_audio_segment* segment,
                                       const velmo_midi_event& event);
/// The first frame after a loop segment's bars.
uint32_t velmo_segment_get_end_frame(const velmo_theme* theme, const velmo_audio_segment* segment);

/// The segment whose bars hold the frame, unless its file has ended by then. For a stinger its one segment.
velmo_segment_distance velmo_theme_get_current_segment(const velmo_place& source, uint32_t frame);
/// The segment of a loop that starts at or after the frame, in this turn of the theme or the next.
velmo_segment_distance velmo_theme_get_next_segment(const velmo_place& source, uint32_t frame);
/// For a loop with segments: how far away the first start after the frame is.
uint64_t velmo_theme_get_frames_to_following_segment(const velmo_place& source, uint32_t frame);

/// Moves the switch of an audio loop from the agility point to a better frame since `search_start`, if there is one: a
/// start to the beginning of a segment or to the end of a silence, a stop into a silence. Offsets count from
/// `position`.
uint32_t velmo_variation_get_switch_point_from_analysis_data(const velmo_place& source, uint32_t position,
                                                             uint32_t search_start, uint32_t agility_offset,
                                                             bool starting);
