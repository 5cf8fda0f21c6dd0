/*
 * Creates, copies and destroys variations, and adds and removes their segments. A segment holds a
 * counted reference to an audio or MIDI file in the mixer's tables. Adding a segment first looks
 * for room between the existing ones, then reserves memory, then takes the file, and inserts the
 * segment last, so that an error leaves the list of segments as it was. The reference is given
 * back by release_segment(), which the vector of segments calls for the elements it drops.
 */
#include "music/velmo_variation.h"

#include "midi/velmo_midi_file.h"
#include "mixer/velmo_mixer.h"
#include "music/velmo_theme.h"
#include "music/velmo_track.h"
#include "music/velmo_transition_option.h"
#include "streaming/velmo_audio_file.h"
#include "streaming/velmo_audio_file_table.h"
#include "streaming/velmo_preload.h"

#include <algorithm>

namespace
{

// A segment must have one of the two files. For audio files, the segments are also counted
// separately, so both numbers have to change together.
void count_reference(const velmo_audio_segment& segment, int32_t change)
{
    if (segment.midi_file)
    {
        segment.midi_file->reference_count += change;
        return;
    }
    segment.audio_file->reference_count += change;
    segment.audio_file->segment_count += change;
}

void release_segment(velmo_audio_segment* segment)
{
    count_reference(*segment, -1);
}

velmo_result take_midi_file(velmo_mixer* mixer, const char* path, velmo_audio_segment* segment)
{
    velmo_result result = velmo_success;
    if (const uint32_t position = velmo_mixer_find_or_add_midi_file(mixer, path, &result, nullptr))
    {
        segment->midi_file = mixer->midi_files[position - 1];
        segment->file = segment->midi_file->name.data;
    }
    return result;
}

velmo_result take_audio_file(velmo_mixer* mixer, const char* path, velmo_audio_segment* segment)
{
    velmo_result result = velmo_success;
    bool is_new = false;
    const uint32_t position = velmo_mixer_find_or_add_audio_file(mixer, path, &result, &is_new);
    if (!position)
        return result;

    velmo_audio_file* file = mixer->audio_files[position - 1];
    // Only a file that is new to the table is examined. If this fails, the file is taken out
    // again, so that a later attempt doesn't find an entry without valid facts.
    if (is_new && (result = velmo_audio_file_find_facts(file)))
    {
        velmo_mixer_release_audio_file_reference(mixer, file->index);
        velmo_mixer_remove_audio_file_from_table(mixer, file);
        return result;
    }
    // velmo_mixer_find_or_add_audio_file() has already counted the reference, so only the number
    // of segments is raised here. count_reference() later lowers both.
    ++file->segment_count;
    segment->audio_file = file;
    segment->file = file->path;
    return velmo_success;
}

// Returns the first bar after the segment: 5 for two bars from bar 3. The sum is made in 32 bits
// because two 16-bit numbers can exceed 65,535.
uint32_t get_end_bar(const velmo_audio_segment& segment)
{
    return uint32_t{segment.start_bar} + segment.length_in_bars;
}

velmo_result find_room(const velmo_place& source, const velmo_audio_segment& segment, uint32_t* index)
{
    // Bars are counted from 1, so in a theme of 32 bars a segment may end at 33. Two bars from bar
    // 31 fit, three don't.
    if (get_end_bar(segment) > source.theme->bars + 1u)
        return velmo_error_segmentoutofrange;

    const velmo_vector<velmo_audio_segment>& segments = source.variation->segments;
    const velmo_audio_segment* next =
        std::ranges::lower_bound(segments, segment.start_bar, {}, &velmo_audio_segment::start_bar);
    *index = velmo_vector_index_of(&segments, next);
    // The segments are sorted and don't overlap, so checking the two neighbors is enough. After a
    // segment on bars 1 to 4, whose end is 5, a new one may start at 5 but not at 4.
    const bool overlaps = (next != segments.begin() && get_end_bar(next[-1]) > segment.start_bar) ||
                          (next != segments.end() && next->start_bar < get_end_bar(segment));
    return overlaps ? velmo_error_overlap : velmo_success;
}

} // namespace

velmo_variation velmo_variation_make(velmo_mixer* mixer, int32_t number)
{
    velmo_variation variation{.number = number};
    velmo_transition_option_array_initialize(&variation.transition_options, mixer);
    velmo_vector_initialize(&variation.segments, &mixer->allocator, release_segment);
    return variation;
}

void velmo_variation_destroy(velmo_variation* variation)
{
    velmo_vector_destroy(&variation->segments);
    velmo_vector_destroy(&variation->transition_options);
}

bool velmo_variation_copy(velmo_variation* destination, const velmo_variation* source, bool copy_transition_options)
{
    if (!velmo_vector_append_range(&destination->segments, source->segments.data, source->segments.size))
        return false;
    // The appended segments are plain copies whose files haven't been counted yet. The loop covers
    // the whole vector, so segments that were already in `destination` would be counted twice.
    for (const velmo_audio_segment& segment : destination->segments)
        count_reference(segment, 1);
    return !copy_transition_options ||
           velmo_transition_option_array_copy(&destination->transition_options, &source->transition_options);
}

velmo_result velmo_variation_add_audio_segment(const velmo_place& source, const char* path, uint16_t start_bar,
                                               uint16_t length_in_bars)
{
    velmo_vector<velmo_audio_segment>* segments = &source.variation->segments;
    velmo_audio_segment segment{.start_bar = start_bar, .length_in_bars = length_in_bars};
    // A stinger skips find_room(), and its segment goes to the end of the list.
    uint32_t index = segments->size;
    if (velmo_track_is_loop(source.track))
        if (const velmo_result result = find_room(source, segment, &index))
            return result;

    // Reserve the memory before take_file() adds a reference to the file. Otherwise, this reference would have to be
    // released if memory runs out.
    if (!velmo_vector_grow(segments, segments->size + 1))
        return velmo_error_outofmemory;
    const auto take_file = velmo_track_is_midi(source.track) ? take_midi_file : take_audio_file;
    if (const velmo_result result = take_file(source.theme->mixer, path, &segment))
        return result;
    *velmo_vector_insert(segments, index) = segment;
    return velmo_success;
}

velmo_result velmo_variation_remove_audio_segment(velmo_variation* variation, uint32_t index)
{
    if (index >= variation->segments.size)
        return velmo_error_invalidinput;
    // The vector calls release_segment() for the erased element, so the reference must not be
    // released here again.
    velmo_vector_erase(&variation->segments, index);
    return velmo_success;
}
