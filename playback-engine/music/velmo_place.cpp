#include "music/velmo_place.h"

#include "mixer/velmo_mixer.h"
#include "music/velmo_theme.h"
#include "music/velmo_track.h"
#include "runtime/velmo_utilities.h"

#include <algorithm>
#include <array>
#include <cassert>
#include <cstring>

namespace
{

/// Says which of these elements the filter names: a theme, a track, a level, a variation. The index is a `velmo_depth`.
/// The value for the mixer is always true.
using given_parts = std::array<bool, velmo_depth_variation + 1>;

constexpr velmo_result not_found_errors[] = {velmo_error_unknown, velmo_error_themenotfound, velmo_error_tracknotfound,
                                             velmo_error_levelnotfound, velmo_error_variationnotfound};

struct walk
{
    velmo_mixer* mixer;
    const velmo_source_filter& filter;
    given_parts given;
    velmo_depth first_visited_depth;
    bool single;
    velmo_place_visitor visit;
    void* user_data;
    velmo_result result;
};

given_parts find_given_parts(const velmo_source_filter& filter)
{
    return {true, filter.theme[0] != '\0', filter.track[0] != '\0', filter.level >= 0, filter.variation >= 0};
}

bool is_given_down_to(const given_parts& given, velmo_depth depth)
{
    return std::ranges::count(given.begin(), given.begin() + depth + 1, false) == 0;
}

bool is_named(const velmo_source_filter& filter, const velmo_place& place)
{
    if (place.variation)
        return place.variation->number == filter.variation;
    if (place.level)
        return place.level->number == filter.level;
    return place.track ? std::strncmp(place.track->name, filter.track, velmo_name_capacity) == 0
                       : std::strncmp(place.theme->name, filter.theme, velmo_name_capacity) == 0;
}

bool visit_place(walk* state, const velmo_place& place);

template <typename Element>
bool visit_children(walk* state, velmo_place place, Element* velmo_place::*part, velmo_vector<Element>& children)
{
    const auto depth = static_cast<velmo_depth>(velmo_place_get_depth(place) + 1);
    bool is_found = false;
    for (Element& child : children)
    {
        place.*part = &child;
        if (state->given[depth] && !is_named(state->filter, place))
            continue;
        is_found = true;
        if (!visit_place(state, place))
            return false;
    }
    if (!is_found && is_given_down_to(state->given, depth))
        state->result = not_found_errors[depth];
    return state->result == velmo_success;
}

bool visit_place(walk* state, const velmo_place& place)
{
    const velmo_depth depth = velmo_place_get_depth(place);
    if (depth >= state->first_visited_depth && (!state->visit(place, state->user_data) || state->single))
        return false;

    switch (depth)
    {
    case velmo_depth_mixer: return visit_children(state, place, &velmo_place::theme, state->mixer->themes);
    case velmo_depth_theme: return visit_children(state, place, &velmo_place::track, place.theme->tracks);
    case velmo_depth_track: return visit_children(state, place, &velmo_place::level, place.track->levels);
    case velmo_depth_level: return visit_children(state, place, &velmo_place::variation, place.level->variations);
    default: return true;
    }
}

} // namespace

velmo_depth velmo_place_get_depth(const velmo_place& place)
{
    return static_cast<velmo_depth>(!!place.theme + !!place.track + !!place.level + !!place.variation);
}

velmo_place velmo_place_limit(velmo_place place, velmo_depth depth)
{
    return {depth >= velmo_depth_theme ? place.theme : nullptr, depth >= velmo_depth_track ? place.track : nullptr,
            depth >= velmo_depth_level ? place.level : nullptr,
            depth >= velmo_depth_variation ? place.variation : nullptr};
}

velmo_vector<velmo_transition_option>* velmo_place_get_options(velmo_mixer* mixer, const velmo_place& place)
{
    switch (velmo_place_get_depth(place))
    {
    case velmo_depth_mixer: return &mixer->transition_options;
    case velmo_depth_theme: return &place.theme->transition_options;
    case velmo_depth_track: return &place.track->transition_options;
    case velmo_depth_level: return &place.level->transition_options;
    default: return &place.variation->transition_options;
    }
}

double* velmo_place_get_volume(const velmo_place& place)
{
    switch (velmo_place_get_depth(place))
    {
    case velmo_depth_track: return &place.track->volume;
    case velmo_depth_level: return &place.level->volume;
    case velmo_depth_variation: return &place.variation->volume;
    default: return &place.theme->volume;
    }
}

velmo_filter_info velmo_mixer_get_filter_info(const velmo_source_filter& filter)
{
    const given_parts given = find_given_parts(filter);
    const auto depth = static_cast<velmo_depth>(given.rend() - std::find(given.rbegin(), given.rend(), true) - 1);
    return {depth, !is_given_down_to(given, depth)};
}

velmo_result velmo_mixer_source_enumerator(velmo_mixer* mixer, const velmo_source_filter& filter, bool single,
                                           velmo_place_visitor visit, void* user_data)
{
    assert(velmo_mutex_is_held(&mixer->mixer_lock));
    const velmo_filter_info info = velmo_mixer_get_filter_info(filter);
    if (single && info.has_gap)
        return velmo_error_invalidinput;
    walk state{mixer, filter,   find_given_parts(filter), single ? info.depth : velmo_depth_mixer, single,
               visit, user_data};
    visit_place(&state, {});
    return state.result;
}

velmo_result velmo_mixer_find_place(velmo_mixer* mixer, const velmo_source_filter& filter, velmo_place* place)
{
    const auto keep = [place](const velmo_place& found)
    {
        *place = found;
        return true;
    };
    return velmo_mixer_visit_places(mixer, filter, true, keep);
}

velmo_result velmo_mixer_get_source_from_filter(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                std::span<const velmo_track_type> types, velmo_place* source)
{
    if (!filter || filter->level < 1 || filter->variation < 1)
        return velmo_error_invalidinput;
    if (const velmo_result result = velmo_mixer_find_track(mixer, filter->theme, filter->track, source))
        return result;
    if (!types.empty() && std::ranges::count(types, source->track->type) == 0)
        return velmo_error_invalidfortracktype;
    return velmo_mixer_find_place(mixer, *filter, source);
}

velmo_variation* velmo_mixer_get_variation(velmo_mixer* mixer, uint32_t theme, uint32_t track, uint32_t level,
                                           uint32_t variation, velmo_place* place)
{
    velmo_place found{velmo_vector_find_at(&mixer->themes, theme)};
    found.track = found.theme ? velmo_vector_find_at(&found.theme->tracks, track) : nullptr;
    found.level = found.track ? velmo_vector_find_at(&found.track->levels, level) : nullptr;
    found.variation = found.level ? velmo_vector_find_at(&found.level->variations, variation) : nullptr;
    if (found.variation)
        velmo_store_if_not_null(place, found);
    return found.variation;
}
