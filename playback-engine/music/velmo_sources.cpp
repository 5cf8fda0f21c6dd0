/*
 * Edits the levels and variations of a track, and reads or changes the volumes stored there. The
 * functions that add, copy or remove refuse to work while the mixer runs, check their arguments,
 * turn the filter into a velmo_place and only then change the track. Adding always passes through
 * with_source, which creates what is missing and takes it back if the last step fails. Levels and
 * variations are kept in vectors sorted by number. Inserting or erasing can therefore move
 * elements, and older pointers to them must not be used afterwards.
 */
#include "music/velmo_sources.h"

#include "mixer/velmo_mixer.h"
#include "music/velmo_theme.h"
#include "music/velmo_track.h"

#include <algorithm>
#include <cstring>

namespace
{

constexpr double min_volume = -80;
constexpr double max_volume = 48;

/// Returns the level or variation with this number. If it doesn't exist yet, `make(mixer, number)` creates it. Returns
/// null if there isn't enough memory.
template <typename Element>
Element* find_or_insert(velmo_mixer* mixer, velmo_vector<Element>* list, int32_t number,
                        Element (*make)(velmo_mixer*, int32_t), bool* added)
{
    // The binary search needs the list to be sorted by number. It returns the first element whose
    // number isn't smaller, which is also the place to insert. In a list with 1 and 3, the number
    // 2 finds the element 3, and the new element goes in front of it.
    Element* found = std::ranges::lower_bound(*list, number, {}, &Element::number);
    *added = found == list->end() || found->number != number;
    if (!*added)
        return found;
    const Element element = make(mixer, number);
    // The insertion may move the list, so the position is passed as an index, and callers must use
    // the returned pointer.
    return velmo_vector_insert_copy(list, velmo_vector_index_of(list, found), &element);
}

/// Removes the variations that match both numbers. A negative number matches everything. Levels that have no variations
/// left are removed too.
void erase_sources(velmo_track* track, int32_t level_number, int32_t variation_number)
{
    // Only negative numbers are wildcards; 0 is compared like any other number. Level 2 with
    // variation -1 clears the whole of level 2, and level -1 with variation 2 removes variation 2
    // from each level.
    const auto matches = [](int32_t wanted, int32_t number) { return wanted < 0 || wanted == number; };
    for (velmo_level& level : track->levels)
        if (matches(level_number, level.number))
            velmo_vector_erase_if(&level.variations, [&](const velmo_variation& variation)
                                  { return matches(variation_number, variation.number); });
    // This must follow the loop, because erasing levels inside it would move the elements that the
    // loop is walking over.
    velmo_vector_erase_if(&track->levels, [](const velmo_level& level) { return level.variations.size == 0; });
}

/// Finds or adds this level and this variation on the track of `place`, and calls `fill(const velmo_place&)` for the
/// variation. If `fill` fails, removes the level and the variation again if they are new.
template <typename Fill>
velmo_result with_source(velmo_place place, int32_t level, int32_t variation, Fill fill)
{
    velmo_mixer* mixer = place.theme->mixer;
    bool is_new = false;
    // If this fails, `place.variation` keeps the value it had on entry and decides whether `fill`
    // runs. It must therefore be null when the function is called.
    place.level = find_or_insert(mixer, &place.track->levels, level, velmo_level_make, &is_new);
    if (place.level)
        place.variation = find_or_insert(mixer, &place.level->variations, variation, velmo_variation_make, &is_new);

    const velmo_result result = place.variation ? fill(place) : velmo_error_outofmemory;
    // `is_new` holds the answer of the last find_or_insert. That is enough for both elements: a
    // new level has no variations, so its variation is new too. If only the variation couldn't be
    // inserted, the flag is already true, and the empty level is removed. A source that existed
    // before is kept.
    if (result != velmo_success && is_new)
        erase_sources(place.track, level, variation);
    return result;
}

// The shared path of the functions that add sources. `is_loop` states which kind of track the
// caller accepts, and `fill` puts the content into the variation.
template <typename Fill>
velmo_result velmo_mixer_add_source_from_filter(velmo_mixer* mixer, const velmo_source_filter* source, bool is_loop,
                                                Fill fill)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    // Adding needs one exact source, so the negative wildcards and 0 are refused here.
    if (!source || source->level < 1 || source->variation < 1)
        return velmo_error_invalidinput;
    velmo_place place;
    if (const velmo_result result = velmo_mixer_find_track(mixer, source->theme, source->track, &place))
        return result;
    if (velmo_track_is_loop(place.track) != is_loop)
        return velmo_error_invalidfortracktype;
    return with_source(place, source->level, source->variation, fill);
}

// These two functions first make a complete copy, and then move it to its destination. They can't copy directly,
// because changes to the destination may move the original in memory.

velmo_result copy_level(const velmo_place& source, velmo_track* track, int32_t number, bool with_options)
{
    velmo_mixer* mixer = source.theme->mixer;
    velmo_level copy = velmo_level_make(mixer, number);
    velmo_level* destination = nullptr;
    bool is_new = false;
    // The insertion is attempted only after the copy has succeeded, so a failed copy leaves the
    // track unchanged. `source.level` may point to the wrong place after the insertion and isn't
    // used again.
    if (velmo_level_copy(mixer, &copy, source.level, with_options) &&
        (destination = find_or_insert(mixer, &track->levels, number, velmo_level_make, &is_new)))
        std::swap(*destination, copy);
    // After the swap, `copy` holds the previous content of the destination, or an empty new level.
    // Without a swap it holds the copy that couldn't be placed. In each case this frees it.
    velmo_level_destroy(&copy);
    return destination ? velmo_success : velmo_error_outofmemory;
}

// Replaces the destination variation, or creates it together with its level.
velmo_result copy_variation(const velmo_place& source, velmo_track* track, int32_t level, int32_t number,
                            bool with_options)
{
    velmo_variation copy = velmo_variation_make(source.theme->mixer, number);
    const auto move_in = [&](const velmo_place& destination)
    {
        // `copy` was made with the destination's number, so the swap keeps the vector sorted.
        std::swap(*destination.variation, copy);
        return velmo_success;
    };

    velmo_result result = velmo_error_outofmemory;
    if (velmo_variation_copy(&copy, source.variation, with_options))
    {
        // Erasing can move the original variation or its level. By now `copy` is complete, and
        // `source` is used only for its theme.
        erase_sources(track, level, number);
        result = with_source({source.theme, track}, level, number, move_in);
    }
    velmo_variation_destroy(&copy);
    return result;
}

/// Finds the level or variation to copy (`from`), and the track that will receive the copy (`to`).
velmo_result find_copy_source_and_destination(velmo_mixer* mixer, const velmo_source_filter& source,
                                              const velmo_source_filter& destination, velmo_place* from,
                                              velmo_place* to)
{
    // The theme is checked first, so that the failures of the two track searches below can only be
    // reported as a missing track.
    if (!velmo_mixer_find_theme_by_name(mixer, source.theme))
        return velmo_error_themenotfound;
    if (std::strncmp(source.theme, destination.theme, velmo_name_capacity) != 0)
        return velmo_error_invalidinput;
    if (velmo_mixer_find_track(mixer, source.theme, source.track, from) != velmo_success ||
        velmo_mixer_find_track(mixer, source.theme, destination.track, to) != velmo_success)
        return velmo_error_tracknotfound;

    // Source and destination must name the same kind of thing. Copying variation 2 of level 2 to a
    // filter that only names level 3 is refused.
    const velmo_filter_info shape = velmo_mixer_get_filter_info(destination);
    if (shape.has_gap || shape.depth != velmo_mixer_get_filter_info(source).depth)
        return velmo_error_invalidinput;
    if (const velmo_result result = velmo_mixer_find_place(mixer, source, from))
        return result;
    // The filter was found but names no level, so there is nothing that can be copied.
    if (!from->level)
        return velmo_error_levelnotfound;

    // When a whole level is copied, the level numbers alone decide. Within one track, 2.2 may be
    // copied to 2.1, but 2.2 to 2.2 and level 2 to level 2 are refused.
    const bool is_same = from->track == to->track && source.level == destination.level &&
                         (!from->variation || source.variation == destination.variation);
    if (is_same || destination.level == 0 || destination.variation == 0)
        return velmo_error_invalidinput;
    return from->track->type == to->track->type ? velmo_success : velmo_error_invalidfortracktype;
}

} // namespace

bool velmo_is_valid_source_volume(double decibels)
{
    // Both limits are included. NaN fails both comparisons and is refused.
    return decibels >= min_volume && decibels <= max_volume;
}

double velmo_source_get_total_volume(const velmo_place& source)
{
    // Volumes of 0, 3, 0 and -6 dB give -3 dB. Each part may be valid while the sum isn't: 40 + 20
    // + 0 + 0 = 60 is limited to 48. All four pointers of `source` must be set.
    return std::clamp(source.theme->volume + source.track->volume + source.level->volume + source.variation->volume,
                      min_volume, max_volume);
}

velmo_result velmo_mixer_add_loop_source(velmo_mixer* mixer, const velmo_source_filter* source)
{
    // Nothing is filled in, so a new source starts without segments, and adding an existing one
    // succeeds without changing it.
    return velmo_mixer_add_source_from_filter(mixer, source, true, [](const velmo_place&) { return velmo_success; });
}

velmo_result velmo_mixer_add_loop_source_segment(velmo_mixer* mixer, const velmo_source_filter* source,
                                                 const char* path, uint16_t start_bar, uint16_t length_in_bars)
{
    // The arguments are judged only if the mixer is stopped. A running mixer is reported by
    // velmo_mixer_add_source_from_filter, so that error takes precedence over bad arguments. Bars
    // count from 1, so 0 is refused.
    if (!velmo_mixer_is_running(mixer) && (!path || !*path || start_bar == 0 || length_in_bars == 0))
        return velmo_error_invalidinput;
    const auto add = [&](const velmo_place& place)
    { return velmo_variation_add_audio_segment(place, path, start_bar, length_in_bars); };
    return velmo_mixer_add_source_from_filter(mixer, source, true, add);
}

velmo_result velmo_mixer_add_stinger_source(velmo_mixer* mixer, const velmo_source_filter* source, const char* path)
{
    if (!velmo_mixer_is_running(mixer) && (!path || !*path))
        return velmo_error_invalidinput;
    // Remove the old file only after the new one has been added. If adding fails, the stinger keeps its old file.
    const auto replace = [path](const velmo_place& place)
    {
        const velmo_result result = velmo_variation_add_audio_segment(place, path, 0, 0);
        // A second segment exists only if the new file was added to a stinger that already had
        // one. The old file is then at index 0.
        if (place.variation->segments.size > 1)
            velmo_variation_remove_audio_segment(place.variation, 0);
        return result;
    };
    return velmo_mixer_add_source_from_filter(mixer, source, false, replace);
}

velmo_result velmo_mixer_remove_segment(velmo_mixer* mixer, const velmo_source_filter* source, uint32_t index)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    velmo_place place;
    velmo_result result = velmo_mixer_get_source_from_filter(mixer, source, {}, &place);
    if (result == velmo_success)
        result = velmo_variation_remove_audio_segment(place.variation, index);
    // A stinger without its file is removed completely, whereas a loop source stays, even with no
    // segments left.
    if (result == velmo_success && !velmo_track_is_loop(place.track))
        erase_sources(place.track, source->level, source->variation);
    return result;
}

velmo_result velmo_mixer_remove_sources(velmo_mixer* mixer, const velmo_source_filter* filter)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    if (!filter)
        return velmo_error_invalidinput;
    // This first pass changes nothing. It reports a filter that matches nothing, which the second
    // pass can't notice because it no longer looks at the level and variation numbers.
    if (const velmo_result result =
            velmo_mixer_visit_places(mixer, *filter, false, [](const velmo_place&) { return true; }))
        return result;

    // It's safe to remove levels here: velmo_mixer_visit_places first calls `erase` for a track, and only then reads
    // the levels of the track.
    const auto erase = [filter](const velmo_place& place)
    {
        if (velmo_place_get_depth(place) == velmo_depth_track)
            erase_sources(place.track, filter->level, filter->variation);
        return true;
    };
    // The second pass only has to reach the matching tracks. erase_sources then applies the
    // original numbers to each of them.
    velmo_source_filter tracks = *filter;
    tracks.level = tracks.variation = -1;
    return velmo_mixer_visit_places(mixer, tracks, false, erase);
}

velmo_result velmo_mixer_copy_sources(velmo_mixer* mixer, const velmo_source_filter* source,
                                      const velmo_source_filter* destination, bool copy_transition_options)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    if (!source || !destination)
        return velmo_error_invalidinput;
    velmo_place from;
    velmo_place to;
    if (const velmo_result result = find_copy_source_and_destination(mixer, *source, *destination, &from, &to))
        return result;
    return from.variation
               ? copy_variation(from, to.track, destination->level, destination->variation, copy_transition_options)
               : copy_level(from, to.track, destination->level, copy_transition_options);
}

velmo_result velmo_mixer_set_source_volume(velmo_mixer* mixer, const velmo_source_filter* filter, double volume)
{
    // A missing filter counts as the depth of the mixer, so one test refuses both it and a filter
    // that names nothing. `*filter` is therefore valid below.
    const velmo_depth depth = filter ? velmo_mixer_get_filter_info(*filter).depth : velmo_depth_mixer;
    if (!velmo_is_valid_source_volume(volume) || depth == velmo_depth_mixer)
        return velmo_error_invalidinput;
    const auto set = [&](const velmo_place& place)
    {
        // Places above or below the wanted depth are skipped. A filter that names a track changes
        // the track's own volume and leaves its levels alone. This also works while the mixer
        // runs.
        if (velmo_place_get_depth(place) == depth)
            *velmo_place_get_volume(place) = volume;
        return true;
    };
    return velmo_mixer_visit_places(mixer, *filter, false, set);
}

velmo_result velmo_mixer_get_source_volume(velmo_mixer* mixer, const velmo_source_filter* filter, double* volume)
{
    if (!filter || !volume || velmo_mixer_get_filter_info(*filter).depth == velmo_depth_mixer)
        return velmo_error_invalidinput;
    velmo_place place;
    const velmo_result result = velmo_mixer_find_place(mixer, *filter, &place);
    if (result == velmo_success)
        *volume = *velmo_place_get_volume(place);
    return result;
}
