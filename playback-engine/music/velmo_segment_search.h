// Finds the segment that a track plays at a frame of the theme, and the segment that comes next. Also finds the best
// frame for switching a loop on or off, so that the change is hardly noticeable.
//
// These functions are called on the audio thread with the mixer lock held. They don't allocate memory or access files.
#pragma once

#include "music/velmo_place.h"

#include <cstdint>

struct velmo_midi_event;

/// A segment that was found, or null, and the distance between its start and the frame at which the search began.
struct velmo_segment_distance
{
    const velmo_audio_segment* segment;
    uint32_t frames;
};

/// Returns the length in frames at the sample rate of the mixer. If the file couldn't be opened, returns UINT64_MAX, so
/// that a render tries to read the file and reports the error.
uint64_t velmo_audio_file_get_length_in_mixer_frames(const velmo_audio_file* file);
/// Returns the frame of the theme at which an event of a MIDI segment is due. For a stinger, returns the number of
/// frames from the start of the stinger instead.
uint32_t velmo_segment_get_event_frame(const velmo_theme* theme, const velmo_audio_segment* segment,
                                       const velmo_midi_event& event);
/// Returns the first frame after the bars of a segment. The segment must belong to a loop.
uint32_t velmo_segment_get_end_frame(const velmo_theme* theme, const velmo_audio_segment* segment);

/// For a loop, returns the segment whose bars contain the frame. In the result, `segment` is null if there is no such
/// segment, or if its file has already ended. For a stinger, returns its only segment, even if the file has ended.
velmo_segment_distance velmo_theme_get_current_segment(const velmo_place& source, uint32_t frame);
/// Returns the first segment of a loop that starts at or after the frame. If there is none, returns the first segment
/// of the loop, because the theme begins again. For a stinger, `segment` is null in the result.
velmo_segment_distance velmo_theme_get_next_segment(const velmo_place& source, uint32_t frame);
/// Returns the distance from the frame to the next start of a segment. Ignores a segment that starts on this very
/// frame. The source must be a loop with segments.
uint64_t velmo_theme_get_frames_to_following_segment(const velmo_place& source, uint32_t frame);

/// Finds the frame at which an audio loop is best switched on or off. It's switched on at the beginning of a segment or
/// at the end of a silence, and switched off in a silence. The search goes from `search_start` to `agility_offset`, the
/// latest possible frame, which is returned if there is no better one. All offsets are counted from `position`.
uint32_t velmo_variation_get_switch_point_from_analysis_data(const velmo_place& source, uint32_t position,
                                                             uint32_t search_start, uint32_t agility_offset,
                                                             bool starting);
