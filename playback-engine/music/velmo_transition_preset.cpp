/*
 * Keeps the list of transition presets in the mixer, and keeps the options that belong to them in
 * step with it. The options aren't stored in the preset: each one lies with its theme, track or
 * other place and carries the index of its preset. Adding a copy or removing a preset therefore
 * walks through all places of the mixer. Lookups by name return positions counted from 1, while
 * options and erase_preset() use indices counted from 0, hence the `- 1` between them.
 */
#include "music/velmo_transition_preset.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"
#include "music/velmo_action_preset_references.h"
#include "music/velmo_transition_option.h"

#include <cstring>

namespace
{

// The terminating zero needs a place too, so the longest name has `velmo_name_capacity - 1`
// characters. strnlen() reads no further than the capacity.
bool fits(const char* name)
{
    return name && strnlen(name, velmo_name_capacity) < velmo_name_capacity;
}

// The new options carry the preset `destination`, which differs from `source`. The loop reaches
// them at the end of the list, but doesn't copy them again.
bool copy_options(velmo_mixer* mixer, uint32_t source, uint32_t destination)
{
    bool has_memory = true;
    const auto copy = [&](const velmo_place& place)
    {
        // Use an index, and copy each option, because the list grows during the loop and may move in memory.
        velmo_transition_options* options = velmo_place_get_options(mixer, place);
        for (uint32_t index = 0; has_memory && index < options->size; ++index)
            if (const velmo_transition_option option = (*options)[index]; option.preset == source)
                has_memory = velmo_transition_option_array_set(options, option.id, destination, option.value);
        return has_memory;
    };
    velmo_mixer_visit_places(mixer, {}, false, copy);
    return has_memory;
}

void erase_preset(velmo_mixer* mixer, uint32_t index)
{
    const auto forget = [&](const velmo_place& place)
    {
        velmo_transition_options* options = velmo_place_get_options(mixer, place);
        // Erase before renumbering. Otherwise, the options of preset `index + 1` would be moved to
        // `index` first and then be erased as well. If preset 1 is removed, the options of preset
        // 2 end up with 1, as their preset does in the list.
        velmo_vector_erase_if(options, [&](const velmo_transition_option& option) { return option.preset == index; });
        for (velmo_transition_option& option : *options)
            if (option.preset > index)
                --option.preset;
        return true;
    };
    velmo_mixer_visit_places(mixer, {}, false, forget);
    velmo_vector_erase(&mixer->transition_presets, index);
}

} // namespace

uint32_t velmo_mixer_find_transition_preset_by_name(const velmo_mixer* mixer, const char* name)
{
    const char* wanted = name && *name ? name : velmo_default_transition_preset_name;
    return velmo_find_position(mixer->transition_presets, [wanted](const velmo_transition_preset& preset)
                               { return std::strcmp(preset.name, wanted) == 0; });
}

velmo_result velmo_mixer_add_transition_preset(velmo_mixer* mixer, const char* name, const char* copy_from)
{
    if (!fits(name) || !*name)
        return velmo_error_invalidinput;
    if (velmo_mixer_find_transition_preset_by_name(mixer, name))
        return velmo_error_duplicate;
    const bool is_copy = copy_from && *copy_from;
    const uint32_t source = is_copy ? velmo_mixer_find_transition_preset_by_name(mixer, copy_from) : 0;
    if (is_copy && !source)
        return velmo_error_transitionpresetnotfound;

    velmo_transition_preset preset{};
    velmo_copy_name(preset.name, name);
    // The size before appending is the index of the new preset.
    const uint32_t index = mixer->transition_presets.size;
    if (!velmo_vector_append(&mixer->transition_presets, preset))
        return velmo_error_outofmemory;
    if (!is_copy || copy_options(mixer, source - 1, index))
        return velmo_success;
    // Removes the options that were copied before memory ran out. The new preset is the last one,
    // so no other index changes.
    erase_preset(mixer, index);
    return velmo_error_outofmemory;
}

velmo_result velmo_mixer_remove_transition_preset(velmo_mixer* mixer, const char* name)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    const uint32_t position = velmo_mixer_find_transition_preset_by_name(mixer, name);
    if (!position)
        return velmo_error_transitionpresetnotfound;
    // The first preset stays even if it has been renamed, because its position is checked and not
    // its name.
    if (position == 1)
        return velmo_error_invalidinput;
    // Called while the index still belongs to the preset that is being removed. After
    // erase_preset(), it would belong to the next one.
    velmo_mixer_action_preset_hook_transition_preset_removal(mixer, position - 1);
    erase_preset(mixer, position - 1);
    return velmo_success;
}

uint32_t velmo_mixer_get_transition_preset_count(const velmo_mixer* mixer)
{
    return mixer->transition_presets.size;
}

velmo_result velmo_mixer_get_transition_preset_name(velmo_mixer* mixer, uint32_t index, char* name)
{
    return velmo_get_element_name(mixer->transition_presets, index, name);
}

velmo_result velmo_mixer_set_transition_preset_name(velmo_mixer* mixer, const char* name, const char* new_name)
{
    if (!fits(name) || !fits(new_name))
        return velmo_error_invalidinput;
    // Finds the preset itself too, so setting the name it already has is reported as a duplicate.
    if (velmo_mixer_find_transition_preset_by_name(mixer, new_name))
        return velmo_error_duplicate;
    const uint32_t position = velmo_mixer_find_transition_preset_by_name(mixer, name);
    if (!position)
        return velmo_error_transitionpresetnotfound;
    if (!*new_name)
        return velmo_error_invalidinput;
    velmo_copy_name(mixer->transition_presets[position - 1].name, new_name);
    return velmo_success;
}
