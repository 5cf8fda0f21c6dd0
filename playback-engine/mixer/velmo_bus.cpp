/*
 * Keeps the mixer's list of buses and builds the task graph that puts their slots in order. A bus
 * is known by its index in `buses`: sends store this index, and task numbers are calculated from
 * it, so a removal has to correct the stored indices and then rebuild the graph. The three
 * functions that add a bus fill in a record and pass it to `add_bus`, which appends it, sets the
 * default slots and undoes everything if a step fails. The find functions return positions counted
 * from 1, so callers test for 0 and subtract 1 before they use `buses`.
 */
#include "mixer/velmo_bus.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"
#include "mixer/velmo_ramps.h"

#include <algorithm>
#include <cstring>

namespace
{

// This is slot 9, the last of the ten. The chain of dependencies within a bus therefore puts the
// default send after the effects in slots 0 to 8.
constexpr uint8_t default_send_slot = velmo_slots_per_bus - 1;

// Adds the dependencies that start from the contents of one slot. For example, slot 3 of bus 2 is
// task 23, which has to wait for task 22. If it contains a send to slot 0 of bus 0, task 0 has to
// wait for task 23.
velmo_result add_slot_dependencies(velmo_task_processor* graph, const velmo_bus& bus, uint32_t bus_index, uint8_t slot)
{
    const int32_t task = velmo_get_task_id_from_bus_slot(bus_index, slot);
    if (slot > 0)
        if (const velmo_result result = velmo_task_processor_add_dependency(graph, task - 1, task, false))
            return result;

    const velmo_bus_slot& record = bus.slots[slot];
    if (!velmo_bus_slot_is_send(record))
        return velmo_success;
    // If the target bus comes later in `buses`, its task hasn't been added to the graph yet. The
    // number is already fixed, because it depends only on the bus index and the slot.
    const int32_t target = velmo_get_task_id_from_bus_slot(record.target_bus, record.target_slot);
    return velmo_task_processor_add_dependency(graph, task, target, false);
}

velmo_result velmo_mixer_set_bus_default_slots(velmo_mixer* mixer, const velmo_bus* record, bool skip_effect,
                                               bool skip_send)
{
    // Both parameters are true while a project is being loaded. Return early in this case, because the name of the bus
    // isn't known yet: it depends on a track or a generator that is added later.
    if (skip_effect && skip_send)
        return velmo_success;
    // The functions that add sends and effects find the bus by name, so the owner of a track or
    // generator bus must exist at this point.
    char bus[velmo_bus_name_capacity];
    velmo_bus_get_name(record, bus);
    if (!skip_send)
        if (const velmo_result result = velmo_mixer_add_send_to_bus(mixer, bus, default_send_slot, velmo_main_bus_name,
                                                                    0, true, 0.0, nullptr, true))
            return result;
    return skip_effect ? velmo_success : velmo_mixer_add_effect(mixer, bus, 0, "Volume", false, 0, true, true);
}

/// Adds the bus with its default effect and its default send. If this fails, the mixer is unchanged.
velmo_result add_bus(velmo_mixer* mixer, velmo_bus bus, bool skip_default_effect, bool skip_default_send)
{
    // Reserve memory for the tasks of the new bus first. Then neither rebuilding the task graph nor undoing the change
    // can run out of memory.
    velmo_task_processor* graph = &mixer->task_processor;
    // With its default slots, a new bus needs ten tasks and ten dependencies: nine between its
    // neighbouring slots, and one for the default send.
    if (const velmo_result result = velmo_task_processor_reserve(graph, graph->task_count + velmo_slots_per_bus,
                                                                 graph->dependencies.size + velmo_slots_per_bus))
        return result;

    velmo_vector_initialize(&bus.input_buffers, &mixer->allocator);
    const velmo_bus* added = velmo_vector_append(&mixer->buses, bus);
    if (!added)
        return velmo_error_outofmemory;

    // This gives the new bus its tasks before the default slots are filled.
    velmo_result result = velmo_mixer_rebuild_task_processor(mixer);
    if (result == velmo_success)
        result = velmo_mixer_set_bus_default_slots(mixer, added, skip_default_effect, skip_default_send);
    // A running mixer needs `input_buffers` of the new bus to have at least element 0, and the
    // pool to have buffers for it. This comes after the default slots, because the inputs of the
    // default effect are counted too.
    if (result == velmo_success && velmo_mixer_is_running(mixer))
        result = velmo_mixer_allocate_buffers(mixer);
    if (result != velmo_success)
    {
        // Nothing refers to the new bus yet, so it can be removed even while the mixer is running.
        velmo_vector_pop_back(&mixer->buses);
        // Removes the tasks of the bus and the dependency of its default send from the graph. The
        // caller gets the error that caused the undo, not the result of this call.
        static_cast<void>(velmo_mixer_rebuild_task_processor(mixer));
    }
    return result;
}

// Clears the sends to a bus that is about to be removed, and corrects the sends to later buses. If
// bus 2 is removed, a send to bus 5 then has the target 4. Must run before the bus is erased,
// because it compares the old indices.
void sends_hook_bus_removal(velmo_mixer* mixer, uint32_t removed)
{
    for (uint32_t bus_index = 0; bus_index < mixer->buses.size; ++bus_index)
    {
        for (uint8_t slot = 0; slot < velmo_slots_per_bus; ++slot)
        {
            velmo_bus_slot& send = mixer->buses[bus_index].slots[slot];
            if (!velmo_bus_slot_is_send(send))
                continue;
            if (send.target_bus == removed)
            {
                // Both calls come before the slot is cleared, while it still contains the send and
                // `bus_index` is still the old index.
                velmo_mixer_remove_slot_tweeners(mixer, bus_index, slot);
                mixer->hooks->on_slot_clearing(mixer, bus_index, slot);
                send = {};
            }
            else if (send.target_bus > removed)
                --send.target_bus;
        }
    }
}

} // namespace

// Only slots with effects own something that has to be freed. `input_buffers` contains pointers to
// buffers of the pool, so only the array itself is freed here.
void velmo_bus_destroy(velmo_bus* bus)
{
    for (velmo_bus_slot& slot : bus->slots)
        if (slot.type == velmo_slot_type_effect)
            velmo_mixer_free_slot_effect(bus->mixer, &slot);
    velmo_vector_destroy(&bus->input_buffers);
}

// The names of track and generator buses are looked up in their owners at each call, so there is
// no copy to update. The owner must already exist.
void velmo_bus_get_name(const velmo_bus* bus, char* name)
{
    if (bus->kind == velmo_bus_kind_track)
        return bus->mixer->hooks->get_track_bus_name(bus->mixer, bus->theme_index, bus->track_index, name);
    velmo_copy_name(name,
                    bus->kind == velmo_bus_kind_user ? bus->name : bus->mixer->generators[bus->generator_index].name);
}

// The inputs of all effects are numbered in slot order. If slot 0 has an effect with two inputs
// and slot 3 has one with a single input, they get the indices 0, 1 and 2. `input_index` must be
// less than the input count of the effect, otherwise the result belongs to a later effect or lies
// after the end. Adding or removing an effect shifts the indices of the effects after it.
uint32_t velmo_bus_get_buffer_index(const velmo_bus* bus, uint8_t slot, uint8_t input_index)
{
    if (bus->slots[slot].type != velmo_slot_type_effect)
        return 0;
    return velmo_bus_count_effect_inputs(bus, slot) + input_index;
}

uint32_t velmo_bus_count_effect_inputs(const velmo_bus* bus, uint8_t slot_count)
{
    uint32_t count = 0;
    for (uint8_t slot = 0; slot < slot_count; ++slot)
        if (bus->slots[slot].type == velmo_slot_type_effect)
            count += velmo_mixer_get_slot_effect(bus->mixer, &bus->slots[slot])->info.input_count;
    return count;
}

bool velmo_mixer_has_audio_tracks(const velmo_mixer* mixer)
{
    return std::ranges::count(mixer->buses, velmo_bus_kind_track, &velmo_bus::kind) > 0;
}

uint32_t velmo_mixer_get_bus_count(const velmo_mixer* mixer)
{
    return mixer->buses.size;
}

bool velmo_mixer_is_bus_name_taken(velmo_mixer* mixer, const char* name)
{
    return velmo_mixer_find_bus_by_name(mixer, name) != 0;
}

uint32_t velmo_mixer_find_bus_by_name(velmo_mixer* mixer, const char* name)
{
    // A slash marks the "theme/track" form, which only the hook can resolve. Other names are
    // looked up among the generators first, then among the user buses.
    if (name && std::strchr(name, '/'))
        return mixer->hooks->find_track_bus(mixer, name);
    const uint32_t position = velmo_mixer_find_generator_bus_by_name(mixer, name);
    return position ? position : velmo_mixer_find_user_bus_by_name(mixer, name);
}

uint32_t velmo_mixer_find_user_bus_by_name(velmo_mixer* mixer, const char* name)
{
    // Only user buses store their name in the bus itself. The `name` of all other buses is empty, so it never matches.
    return velmo_find_by_name(mixer->buses, name);
}

uint32_t velmo_mixer_find_generator_bus_by_name(velmo_mixer* mixer, const char* generator)
{
    const uint32_t position = velmo_mixer_find_generator_by_name(mixer, generator);
    return position ? velmo_mixer_find_generator_bus(mixer, position - 1) : 0;
}

uint32_t velmo_mixer_find_generator_bus(const velmo_mixer* mixer, uint32_t generator_index)
{
    // The kind has to be compared too, because `generator_index` is 0 in buses of other kinds,
    // which would otherwise match generator 0.
    return velmo_find_position(
        mixer->buses, [=](const velmo_bus& bus)
        { return bus.kind == velmo_bus_kind_generator && bus.generator_index == generator_index; });
}

uint32_t velmo_mixer_find_track_bus(const velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index)
{
    const auto is_its_bus = [=](const velmo_bus& bus)
    { return bus.kind == velmo_bus_kind_track && bus.theme_index == theme_index && bus.track_index == track_index; };
    return velmo_find_position(mixer->buses, is_its_bus);
}

velmo_result velmo_mixer_add_user_bus(velmo_mixer* mixer, const char* name, bool skip_default_effect,
                                      bool skip_default_send)
{
    // Adding a bus can move `buses` in memory, and in a running mixer it also clears the
    // `input_buffers` of all buses. A render in progress still needs both.
    if (velmo_mixer_is_busy_rendering(mixer))
        return velmo_error_forbidden;
    if (!velmo_is_valid_name(name))
        return velmo_error_invalidinput;
    // This also finds generators with the same name, because they share one set of names with the
    // user buses.
    if (velmo_mixer_is_bus_name_taken(mixer, name))
        return velmo_error_duplicate;

    velmo_bus bus{.kind = velmo_bus_kind_user, .mixer = mixer};
    velmo_copy_name(bus.name, name);
    return add_bus(mixer, bus, skip_default_effect, skip_default_send);
}

velmo_result velmo_mixer_add_track_bus(velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index,
                                       bool skip_default_effect, bool skip_default_send)
{
    if (velmo_mixer_find_track_bus(mixer, theme_index, track_index))
        return velmo_success;
    const velmo_bus bus{
        .kind = velmo_bus_kind_track, .mixer = mixer, .theme_index = theme_index, .track_index = track_index};
    return add_bus(mixer, bus, skip_default_effect, skip_default_send);
}

velmo_result velmo_mixer_add_generator_bus(velmo_mixer* mixer, uint32_t generator_index, bool skip_default_effect,
                                           bool skip_default_send)
{
    if (velmo_mixer_find_generator_bus(mixer, generator_index))
        return velmo_success;
    const velmo_bus bus{.kind = velmo_bus_kind_generator, .mixer = mixer, .generator_index = generator_index};
    return add_bus(mixer, bus, skip_default_effect, skip_default_send);
}

velmo_result velmo_mixer_remove_user_bus(velmo_mixer* mixer, const char* name)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    if (!velmo_is_valid_name(name))
        return velmo_error_invalidinput;
    // The default sends of new buses go to the main bus, so it has to stay.
    if (std::strcmp(name, velmo_main_bus_name) == 0)
        return velmo_error_forbidden;
    // Searches only the user buses. The name of a track or generator bus leads to
    // velmo_error_busnotfound.
    const uint32_t position = velmo_mixer_find_user_bus_by_name(mixer, name);
    return position ? velmo_mixer_remove_bus(mixer, position - 1) : velmo_error_busnotfound;
}

velmo_result velmo_mixer_remove_bus(velmo_mixer* mixer, uint32_t index)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;

    // The order matters. These three calls work with the old indices, so they come before the bus
    // is erased. The graph is rebuilt last, from the corrected sends and the shorter list: slot 4
    // of bus 3 was task 34, and becomes task 24 if an earlier bus is removed.
    sends_hook_bus_removal(mixer, index);
    velmo_mixer_tweeners_hook_bus_removal(mixer, index);
    mixer->hooks->on_bus_removal(mixer, index);
    velmo_vector_erase(&mixer->buses, index);
    return velmo_mixer_rebuild_task_processor(mixer);
}

velmo_result velmo_mixer_set_user_bus_name(velmo_mixer* mixer, const char* name, const char* new_name)
{
    if (!velmo_is_valid_name(name))
        return velmo_error_invalidinput;
    const uint32_t position = velmo_mixer_find_user_bus_by_name(mixer, name);
    if (!position)
        return velmo_error_busnotfound;
    if (!velmo_is_valid_name(new_name))
        return velmo_error_invalidinput;
    // The bus itself is included in this search, so a new name that equals the old one is a
    // duplicate. Sends store the index of the bus, so they aren't affected by the change.
    if (velmo_mixer_is_bus_name_taken(mixer, new_name))
        return velmo_error_duplicate;
    velmo_copy_name(mixer->buses[position - 1].name, new_name);
    return velmo_success;
}

velmo_result velmo_mixer_get_bus_name(velmo_mixer* mixer, uint32_t index, char* name)
{
    if (!name || index >= mixer->buses.size)
        return velmo_error_invalidinput;
    velmo_bus_get_name(&mixer->buses[index], name);
    return velmo_success;
}

velmo_result velmo_mixer_get_bus_index(velmo_mixer* mixer, const char* name, uint32_t* index)
{
    return velmo_position_to_index(velmo_mixer_find_bus_by_name(mixer, name), velmo_error_busnotfound, index);
}

velmo_result velmo_mixer_set_bus_input_buffer(velmo_mixer* mixer, const char* bus, const float* samples)
{
    const uint32_t position = velmo_mixer_find_bus_by_name(mixer, bus);
    if (!position)
        return velmo_error_busnotfound;
    // Stores only the pointer, so the samples must stay valid until another pointer or null is
    // set.
    mixer->buses[position - 1].input_buffer = samples;
    return velmo_success;
}

velmo_result velmo_mixer_get_bus_input_buffer(velmo_mixer* mixer, const char* bus, const float** samples)
{
    const uint32_t position = velmo_mixer_find_bus_by_name(mixer, bus);
    if (!position)
        return velmo_error_busnotfound;
    // If `samples` is null, the call only tests whether the bus exists.
    if (samples)
        *samples = mixer->buses[position - 1].input_buffer;
    return velmo_success;
}

// Tasks get their numbers from the order in which they are added. The loops must therefore go
// through the buses and then their slots, to match `velmo_get_task_id_from_bus_slot`. If a step
// fails, the graph is left incomplete.
velmo_result velmo_mixer_rebuild_task_processor(velmo_mixer* mixer)
{
    velmo_task_processor* graph = &mixer->task_processor;
    velmo_task_processor_reset(graph);
    for (uint32_t bus_index = 0; bus_index < mixer->buses.size; ++bus_index)
    {
        for (uint8_t slot = 0; slot < velmo_slots_per_bus; ++slot)
        {
            if (const velmo_result result = velmo_task_processor_add_task(graph, nullptr))
                return result;
            if (const velmo_result result = add_slot_dependencies(graph, mixer->buses[bus_index], bus_index, slot))
                return result;
        }
    }
    return velmo_task_processor_verify(graph);
}
