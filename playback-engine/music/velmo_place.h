// A place is a theme, a track, a level or a variation, together with its parents. The functions below find the places
// that match a `velmo_source_filter`. The caller must hold the mixer lock.
#pragma once

#include "runtime/velmo_vector.h"
#include "velmo_music.h"

#include <cstdint>
#include <span>

struct velmo_level;
struct velmo_theme;
struct velmo_track;
struct velmo_transition_option;
struct velmo_variation;

enum velmo_depth : uint8_t
{
    velmo_depth_mixer,
    velmo_depth_theme,
    velmo_depth_track,
    velmo_depth_level,
    velmo_depth_variation
};

/// A theme, a track, a level or a variation, together with its parents. For example, if the place is a track, `theme`
/// and `track` are set, and the other pointers are null. If all pointers are null, the place is the mixer itself.
///
/// A place is valid until themes, tracks, levels or variations are added or removed. This can't happen while the mixer
/// runs.
struct velmo_place
{
    velmo_theme* theme = nullptr;
    velmo_track* track = nullptr;
    velmo_level* level = nullptr;
    velmo_variation* variation = nullptr;

    bool operator==(const velmo_place&) const = default;
};

struct velmo_filter_info
{
    velmo_depth depth; ///< The depth of the last element that the filter names.
    /// True if the filter names an element but not all of its parents, such as a level without a track.
    bool has_gap;
};

velmo_depth velmo_place_get_depth(const velmo_place& place);
/// Returns the parent that has this depth. If the place itself isn't deeper, returns the place.
velmo_place velmo_place_limit(velmo_place place, velmo_depth depth);
velmo_vector<velmo_transition_option>* velmo_place_get_options(velmo_mixer* mixer, const velmo_place& place);
/// The place must not be the mixer itself, which has no volume.
double* velmo_place_get_volume(const velmo_place& place);

velmo_filter_info velmo_mixer_get_filter_info(const velmo_source_filter& filter);

/// A function that is called for each place. It must return true to continue the search, or false to end it.
using velmo_place_visitor = bool (*)(const velmo_place& place, void* user_data);

/// Calls `visit` for the mixer and for each place that matches the filter. Parents come before their children. If
/// `single` is true, visits only the one place that the filter names.
///
/// If the filter names an element and all of its parents, but the element doesn't exist, returns its "not found" error,
/// such as velmo_error_levelnotfound.
///
/// If the filter names an element but not all of its parents, such as a level without a track, it matches this level in
/// all tracks. There is no error if no track has this level. But if `single` is true, returns velmo_error_invalidinput
/// for such a filter.
[[nodiscard]] velmo_result velmo_mixer_source_enumerator(velmo_mixer* mixer, const velmo_source_filter& filter,
                                                         bool single, velmo_place_visitor visit, void* user_data);

/// Like velmo_mixer_source_enumerator, but `visit` can be any function object that takes a `const velmo_place&`.
template <typename Visit>
velmo_result velmo_mixer_visit_places(velmo_mixer* mixer, const velmo_source_filter& filter, bool single, Visit visit)
{
    const auto forward = [](const velmo_place& place, void* visitor) -> bool
    { return (*static_cast<Visit*>(visitor))(place); };
    return velmo_mixer_source_enumerator(mixer, filter, single, forward, &visit);
}

/// Finds the one place that the filter names. Errors: velmo_error_invalidinput (the filter doesn't name all parents of
/// the place), and the "not found" error of an element that doesn't exist.
[[nodiscard]] velmo_result velmo_mixer_find_place(velmo_mixer* mixer, const velmo_source_filter& filter,
                                                  velmo_place* place);

/// Finds the one source (a variation of a level) that the filter names. If `types` isn't empty, the track must have one
/// of these types. Errors: velmo_error_invalidinput, velmo_error_invalidfortracktype, and the "not found" errors of
/// themes, tracks, levels and variations.
[[nodiscard]] velmo_result velmo_mixer_get_source_from_filter(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                              std::span<const velmo_track_type> types,
                                                              velmo_place* source);

/// Finds a variation by the indices of its theme, its track, its level and the variation itself. Indices start at 0.
/// They differ from the numbers of levels and variations, which start at 1 and can have gaps.
///
/// Returns null if an index is out of range. Otherwise, also fills in `place` if it isn't null.
velmo_variation* velmo_mixer_get_variation(velmo_mixer* mixer, uint32_t theme, uint32_t track, uint32_t level,
                                           uint32_t variation, velmo_place* place);
