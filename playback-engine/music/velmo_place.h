// A place in the tree of themes, tracks, levels and variations, and the walk over the places that a filter matches.
// The caller holds the mixer lock.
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

/// Null from some part on. Valid until themes, tracks or sources are added or removed, so for as long as the mixer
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
    velmo_depth depth; ///< Of the last part that is given.
    bool has_gap;      ///< A part before that one is open.
};

velmo_depth velmo_place_get_depth(const velmo_place& place);
/// The place, or the one above it at that depth.
velmo_place velmo_place_limit(velmo_place place, velmo_depth depth);
velmo_vector<velmo_transition_option>* velmo_place_get_options(velmo_mixer* mixer, const velmo_place& place);
/// For a place below the mixer.
double* velmo_place_get_volume(const velmo_place& place);

velmo_filter_info velmo_mixer_get_filter_info(const velmo_source_filter& filter);

/// False ends the walk.
using velmo_place_visitor = bool (*)(const velmo_place& place, void* user_data);

/// Visits the mixer and every matching place, each before those below it. `single` visits only the one place that the
/// filter names. Errors: invalidinput (single, and the filter has a gap), and the "not found" of a missing part that
/// has no open one before it.
[[nodiscard]] velmo_result velmo_mixer_source_enumerator(velmo_mixer* mixer, const velmo_source_filter& filter,
                                                         bool single, velmo_place_visitor visit, void* user_data);

/// The same with `visit(const velmo_place&)`.
template <typename Visit>
velmo_result velmo_mixer_visit_places(velmo_mixer* mixer, const velmo_source_filter& filter, bool single, Visit visit)
{
    const auto forward = [](const velmo_place& place, void* visitor) -> bool
    { return (*static_cast<Visit*>(visitor))(place); };
    return velmo_mixer_source_enumerator(mixer, filter, single, forward, &visit);
}

/// Errors: those of a single walk.
[[nodiscard]] velmo_result velmo_mixer_find_place(velmo_mixer* mixer, const velmo_source_filter& filter,
                                                  velmo_place* place);

/// The one source that the filter names, on a track of one of the `types` if there are any.
/// Errors: invalidinput, invalidfortracktype, and the "not found" of each part.
[[nodiscard]] velmo_result velmo_mixer_get_source_from_filter(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                              std::span<const velmo_track_type> types,
                                                              velmo_place* source);

/// By indices, not by numbers. Null if one is out of range; otherwise `place`, which may be null, is filled in.
velmo_variation* velmo_mixer_get_variation(velmo_mixer* mixer, uint32_t theme, uint32_t track, uint32_t level,
                                           uint32_t variation, velmo_place* place);
