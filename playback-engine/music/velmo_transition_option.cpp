/*
 * Keeps the transition options of each place in a flat list, where id and preset together identify
 * an entry, and finds the value that applies to a place. For playback, velmo_place_get_option
 * climbs from the place to the mixer until it finds a value. The velmo_mixer functions go through
 * visit_scopes, which resolves the filter and the preset and calls a visitor for each matching
 * place. The visitors for setting and getting a value rely on parents being visited before their
 * children.
 */
#include "music/velmo_transition_option.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"
#include "music/velmo_theme.h"
#include "music/velmo_track.h"
#include "music/velmo_transition_preset.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace
{

// remove_from takes this id to mean all options of the preset.
constexpr int32_t every_option = 0;

/// A place (the mixer, a theme, a track, a level or a variation) that matches a filter, with its transition options,
/// and the index of the requested transition preset.
struct scope
{
    velmo_place place;
    velmo_transition_options* options;
    // Counted from 0, while velmo_mixer_find_transition_preset_by_name counts from 1.
    uint32_t preset;
    /// The caller selects an element, such as a track, with a `velmo_source_filter`. This is 0 for the selected
    /// element, 1 for its children, -1 for its parent, and so on.
    int depth_below_filter;
};

void velmo_transition_option_destroy(velmo_transition_option* option)
{
    velmo_variant_destroy(&option->value);
}

// Integers, booleans and empty arrays pass. Only velmo_mixer_set_transition_option makes this
// check; velmo_transition_option_array_set stores what it's given.
bool is_finite(const velmo_variant& value)
{
    if (value.type == velmo_variant_type_double_array)
        return std::ranges::all_of(std::span(static_cast<const double*>(value.array), value.array_size),
                                   [](double element) { return std::isfinite(element); });
    return value.type != velmo_variant_type_double || std::isfinite(value.value.as_double);
}

const velmo_variant* find_inherited(const velmo_place& place, int32_t id, uint32_t preset)
{
    // The preset stays the same at each step, so a value from another preset doesn't apply. If a
    // track sets 2.0 and its theme 1.0, a level without its own value gets 2.0. place.theme must
    // not be null, because it leads to the mixer.
    for (int depth = velmo_place_get_depth(place); depth >= velmo_depth_mixer; --depth)
    {
        const velmo_place above = velmo_place_limit(place, static_cast<velmo_depth>(depth));
        if (const velmo_variant* value =
                velmo_transition_option_array_find(velmo_place_get_options(place.theme->mixer, above), id, preset))
            return value;
    }
    return nullptr;
}

/// Creates a `scope` for each place that matches the filter, and calls `visit(const scope&)` with it. Stops when
/// `visit` returns false.
template <typename Visit>
velmo_result visit_scopes(velmo_mixer* mixer, const velmo_source_filter* filter, const char* preset, bool exact,
                          Visit visit)
{
    if (!filter)
        return velmo_error_invalidinput;
    const uint32_t position = velmo_mixer_find_transition_preset_by_name(mixer, preset);
    if (!position)
        return velmo_error_transitionpresetnotfound;

    // If the filter selects a track, its theme gets -1, its levels get 1 and their variations 2.
    const velmo_depth filter_depth = velmo_mixer_get_filter_info(*filter).depth;
    const auto visit_place = [&](const velmo_place& place)
    {
        return visit(scope{place, velmo_place_get_options(mixer, place), position - 1,
                           velmo_place_get_depth(place) - filter_depth});
    };
    return velmo_mixer_visit_places(mixer, *filter, exact, visit_place);
}

void remove_from(const scope& found, int32_t id)
{
    velmo_vector_erase_if(found.options, [&](const velmo_transition_option& option)
                          { return option.preset == found.preset && (id == every_option || option.id == id); });
}

} // namespace

// A new option has to be added here, or velmo_mixer_set_transition_option rejects its id. The type
// also decides which overload of velmo_place_get_option may read the value.
velmo_variant_type velmo_transition_option_get_type(int32_t id)
{
    switch (id)
    {
    case velmo_option_fade_in_time:
    case velmo_option_crossfade_time:
    case velmo_option_fade_out_time:
    case velmo_option_agility_interval:
    case velmo_option_pickup: return velmo_variant_type_double;
    case velmo_option_agility_points: return velmo_variant_type_double_array;
    case velmo_option_level_rule:
    case velmo_option_variation_progression:
    case velmo_option_stinger_choice: return velmo_variant_type_int32;
    case velmo_option_exact_switch:
    case velmo_option_progress_each_turn:
    case velmo_option_follow_theme_fades: return velmo_variant_type_bool;
    default: return velmo_variant_type_none;
    }
}

void velmo_transition_option_array_initialize(velmo_transition_options* options, velmo_mixer* mixer)
{
    velmo_vector_initialize(options, &mixer->allocator, velmo_transition_option_destroy);
}

bool velmo_transition_option_array_set(velmo_transition_options* options, int32_t id, uint32_t preset,
                                       velmo_variant value)
{
    velmo_transition_option option{.id = id, .preset = preset};
    // The list will own the copy, so the list's memory functions go with it. The parameter is
    // itself a copy, so the caller's variant keeps its own.
    value.memory_functions = options->memory_functions;
    // Copying before the list changes lets the value come from this same list, and a failure here
    // leaves the old setting in place.
    if (!velmo_variant_assign(&option.value, &value))
        return false;

    const auto is_same = [&](const velmo_transition_option& other) { return other.id == id && other.preset == preset; };
    const uint32_t position = velmo_find_position(*options, is_same);
    // After the swap, option holds the old value, which is destroyed below. An appended copy
    // belongs to the list, so that path returns before the destruction. If appending fails, the
    // unused copy is destroyed, and position is 0, which gives false.
    if (position)
        std::swap((*options)[position - 1], option);
    else if (velmo_vector_append(options, option))
        return true;
    velmo_transition_option_destroy(&option);
    return position != 0;
}

bool velmo_transition_option_array_copy(velmo_transition_options* destination, const velmo_transition_options* source)
{
    // Stops at the first failure, and the options copied until then stay in the destination. An
    // entry that is already there is replaced only if its id and preset are the same.
    return std::ranges::all_of(
        *source, [&](const velmo_transition_option& option)
        { return velmo_transition_option_array_set(destination, option.id, option.preset, option.value); });
}

const velmo_variant* velmo_transition_option_array_find(const velmo_transition_options* options, int32_t id,
                                                        uint32_t preset)
{
    for (const velmo_transition_option& option : *options)
        if (option.id == id && option.preset == preset)
            return &option.value;
    return nullptr;
}

// The type of unset selects the overload, and with it the member that is read. For an option of
// type double, pass 0.0 and not 0, or the int32_t overload reads as_int32.
double velmo_place_get_option(const velmo_place& place, velmo_transition_option_id id, uint32_t preset, double unset)
{
    const velmo_variant* found = find_inherited(place, id, preset);
    return found ? found->value.as_double : unset;
}

int32_t velmo_place_get_option(const velmo_place& place, velmo_transition_option_id id, uint32_t preset, int32_t unset)
{
    const velmo_variant* found = find_inherited(place, id, preset);
    return found ? found->value.as_int32 : unset;
}

bool velmo_place_get_option(const velmo_place& place, velmo_transition_option_id id, uint32_t preset, bool unset)
{
    const velmo_variant* found = find_inherited(place, id, preset);
    return found ? found->value.as_bool : unset;
}

velmo_result velmo_mixer_set_transition_option(velmo_mixer* mixer, const velmo_source_filter* filter, int32_t id,
                                               const velmo_variant* value, const char* preset, bool exclusive)
{
    const velmo_variant_type type = velmo_transition_option_get_type(id);
    if (type == velmo_variant_type_none || !filter)
        return velmo_error_invalidinput;
    if (value->type != type)
        return velmo_error_invaliddatatype;
    if (!is_finite(*value))
        return velmo_error_invalidinput;

    bool has_memory = true;
    bool is_clearing = false;
    const auto set = [&](const scope& found)
    {
        // The selected element comes first and gets the value. If exclusive is true, the option is
        // then removed from the places below it, so that they inherit the new value. Parents match
        // neither branch.
        if (is_clearing && found.depth_below_filter >= 0)
            remove_from(found, id);
        else if (found.depth_below_filter == 0)
        {
            has_memory = velmo_transition_option_array_set(found.options, id, found.preset, *value);
            is_clearing = exclusive;
        }
        return has_memory;
    };
    const velmo_result result = visit_scopes(mixer, filter, preset, false, set);
    // The visitor can stop the visit but can't return an error, so a lack of memory is reported
    // here.
    return has_memory ? result : velmo_error_outofmemory;
}

velmo_result velmo_mixer_get_transition_option(velmo_mixer* mixer, const velmo_source_filter* filter, int32_t id,
                                               const char* preset, bool exact, const velmo_variant** value)
{
    if (filter && velmo_mixer_get_filter_info(*filter).has_gap)
        return velmo_error_invalidinput;

    *value = nullptr;
    const auto look = [&](const scope& found)
    {
        // Parents come first, so a nearer value replaces an inherited one. If the mixer has 1.0
        // and the selected track 3.0, the result is 3.0; if the track has none, it stays 1.0. The
        // visit ends at the selected element.
        if (const velmo_variant* own = velmo_transition_option_array_find(found.options, id, found.preset))
            *value = own;
        return found.depth_below_filter < 0;
    };
    if (const velmo_result result = visit_scopes(mixer, filter, preset, exact, look))
        return result;
    return *value ? velmo_success : velmo_error_transitionoptionnotset;
}

uint32_t velmo_mixer_get_transition_option_count(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                 const char* preset, bool exact)
{
    uint32_t count = 0;
    const auto add = [&](const scope& found)
    {
        count +=
            static_cast<uint32_t>(std::ranges::count(*found.options, found.preset, &velmo_transition_option::preset));
        return true;
    };
    // An error, such as an unknown preset, also gives 0.
    return visit_scopes(mixer, filter, preset, exact, add) == velmo_success ? count : 0;
}

velmo_result velmo_mixer_get_transition_option_info(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                    uint32_t index, const char* preset, bool exact, int32_t* id,
                                                    velmo_variant_type* type, char* theme, char* track, int32_t* level,
                                                    int32_t* variation)
{
    const velmo_transition_option* wanted = nullptr;
    velmo_place place;
    const auto look = [&](const scope& found)
    {
        place = found.place;
        // The index runs on from place to place. If two places have 2 and 3 options in the preset,
        // index 3 means the second option of the second place. Testing wanted first keeps the
        // index, which wraps around at the match, from being used again. The visit then stops, so
        // place remains the owner of the option.
        for (const velmo_transition_option& option : *found.options)
            if (!wanted && option.preset == found.preset && index-- == 0)
                wanted = &option;
        return !wanted;
    };
    if (const velmo_result result = visit_scopes(mixer, filter, preset, exact, look))
        return result;
    if (!wanted)
        return velmo_error_invalidinput;

    velmo_store_if_not_null(id, wanted->id);
    velmo_store_if_not_null(type, wanted->value.type);
    // Parts that the place doesn't have give an empty name or -1. An option of a track has a theme
    // and a track name, but -1 for the level and the variation.
    if (theme)
        velmo_copy_name(theme, place.theme ? place.theme->name : "");
    if (track)
        velmo_copy_name(track, place.track ? place.track->name : "");
    velmo_store_if_not_null(level, place.level ? place.level->number : -1);
    velmo_store_if_not_null(variation, place.variation ? place.variation->number : -1);
    return velmo_success;
}

velmo_result velmo_mixer_remove_transition_options(velmo_mixer* mixer, const velmo_source_filter* filter, int32_t id,
                                                   const char* preset, bool exact)
{
    const auto remove = [id](const scope& found)
    {
        // Places above the selected element can be visited too, and they must keep their options.
        if (found.depth_below_filter >= 0)
            remove_from(found, id);
        return true;
    };
    // Having nothing to remove isn't an error, and neither is an unknown id.
    return visit_scopes(mixer, filter, preset, exact, remove);
}
