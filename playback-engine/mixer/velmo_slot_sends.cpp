/*
 * Creates and queries sends, the slots that pass the signal of one bus to another bus or to an
 * input of an effect there. Each send is stored twice: as a record in its slot, and as a
 * dependency between two slot tasks, which lets the task processor order the work and detect
 * cycles. A send to an effect input is first added as a normal send and then converted. Volumes
 * are in decibels and change either at once or through a tweener.
 */
#include "mixer/velmo_slot.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"
#include "mixer/velmo_ramps.h"

namespace
{

/// Also returns false if `decibels` is NaN.
bool is_valid_volume(double decibels)
{
    // Both limits are included: 100 is accepted, 100.5 and -101 are not. Written as a positive
    // range test because every comparison with NaN is false.
    return decibels >= -100 && decibels <= 100;
}

velmo_result find_send_slot(velmo_mixer* mixer, const char* bus, uint8_t slot, velmo_slot_handle* handle)
{
    if (const velmo_result result = velmo_mixer_find_occupied_slot(mixer, bus, slot, handle))
        return result;
    return velmo_bus_slot_is_send(*handle->record) ? velmo_success : velmo_error_notasendslot;
}

} // namespace

velmo_result velmo_mixer_add_send_to_bus(velmo_mixer* mixer, const char* bus, uint8_t slot, const char* destination,
                                         uint8_t destination_slot, bool check_for_cycles, double volume,
                                         velmo_bus_slot** added, bool allow_while_running)
{
    if (velmo_mixer_is_running(mixer) && !allow_while_running)
        return velmo_error_running;
    if (!is_valid_volume(volume))
        return velmo_error_invalidinput;
    // Positions count from 1, with 0 for an unknown name. The records and task ids below need the
    // index, which is one less.
    const uint32_t source_position = velmo_mixer_find_bus_by_name(mixer, bus);
    const uint32_t target_position = velmo_mixer_find_bus_by_name(mixer, destination);
    if (!source_position || !target_position)
        return velmo_error_busnotfound;
    if (slot >= velmo_slots_per_bus || destination_slot >= velmo_slots_per_bus)
        return velmo_error_invalidinput;
    // A bus can't send to itself, whichever two slots are involved.
    if (source_position == target_position)
        return velmo_error_forbidden;
    velmo_bus_slot& send = mixer->buses[source_position - 1].slots[slot];
    if (send.type != velmo_slot_type_empty)
        return velmo_error_slotnotempty;

    // Each slot has its own task, so dependencies link slots and not whole buses. That is why two
    // buses may feed each other as long as the slots involved don't form a loop.
    const int32_t task = velmo_get_task_id_from_bus_slot(source_position - 1, slot);
    const int32_t target = velmo_get_task_id_from_bus_slot(target_position - 1, destination_slot);
    // This is the last step that can fail, and it comes before the slot is written. A refused
    // dependency therefore leaves the slot empty.
    if (const velmo_result result =
            velmo_task_processor_add_dependency(&mixer->task_processor, task, target, check_for_cycles))
        return result;

    send = {.type = velmo_slot_type_send,
            .volume = volume,
            .target_bus = target_position - 1,
            .target_slot = destination_slot};
    // Points into the slot array of the bus, so the caller can adjust the record in place.
    if (added)
        *added = &send;
    return velmo_success;
}

velmo_result velmo_mixer_add_send_to_effect(velmo_mixer* mixer, const char* bus, uint8_t slot, const char* destination,
                                            uint8_t destination_slot, uint8_t input, double volume,
                                            bool check_for_cycles)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    if (!velmo_mixer_find_bus_by_name(mixer, destination))
        return velmo_error_busnotfound;
    velmo_slot_handle target;
    if (const velmo_result result = velmo_mixer_find_slot(mixer, destination, destination_slot, &target))
        return result;
    if (target.record->type != velmo_slot_type_effect)
        return velmo_error_notaneffectslot;
    // Inputs count from 0, so an effect with two inputs accepts 0 and 1 and refuses 2.
    if (input >= velmo_mixer_get_slot_effect(mixer, target.record)->info.input_count)
        return velmo_error_effectinputnotfound;

    // The dependency is the same for both kinds of send, because it leads to the slot of the
    // effect and not to one input. Only the type and the input index have to be changed
    // afterwards.
    velmo_bus_slot* send = nullptr;
    if (const velmo_result result = velmo_mixer_add_send_to_bus(mixer, bus, slot, destination, destination_slot,
                                                                check_for_cycles, volume, &send, false))
        return result;
    send->type = velmo_slot_type_effect_input_send;
    send->input_index = input;
    return velmo_success;
}

velmo_result velmo_mixer_set_send_volume(velmo_mixer* mixer, const char* bus, uint8_t slot, uint32_t milliseconds,
                                         uint32_t delay_frames, bool validate_only, double volume)
{
    if (!is_valid_volume(volume))
        return velmo_error_invalidinput;
    if (!validate_only && milliseconds != 0 && !velmo_mixer_is_running(mixer))
        return velmo_error_notrunning;
    velmo_slot_handle send;
    if (const velmo_result result = find_send_slot(mixer, bus, slot, &send))
        return result;
    if (validate_only)
        return velmo_success;

    // The ramp starts at the volume stored now, which a running ramp keeps up to date. A delay
    // without a duration is handled by a tweener too.
    if (milliseconds != 0 || delay_frames != 0)
        return velmo_mixer_add_or_update_tweener(mixer, send.bus_index, slot, velmo_tweener_send_volume,
                                                 velmo_double_parameter(send.record->volume),
                                                 velmo_double_parameter(volume), milliseconds, delay_frames);
    // Without this, a ramp still in progress would replace the new volume during the next block.
    velmo_mixer_remove_slot_tweeners(mixer, send.bus_index, slot);
    send.record->volume = volume;
    return velmo_success;
}

// Both outputs are optional. During a ramp, `volume` receives the value reached so far, and
// `remaining_milliseconds` tells how long the rest takes.
velmo_result velmo_mixer_get_send_volume(velmo_mixer* mixer, const char* bus, uint8_t slot, double* volume,
                                         uint32_t* remaining_milliseconds)
{
    if (remaining_milliseconds)
        *remaining_milliseconds = 0;
    velmo_slot_handle send;
    if (const velmo_result result = find_send_slot(mixer, bus, slot, &send))
        return result;
    if (volume)
        *volume = send.record->volume;
    if (remaining_milliseconds)
        *remaining_milliseconds =
            velmo_mixer_get_remaining_ramp_milliseconds(mixer, send.bus_index, slot, velmo_tweener_send_volume);
    return velmo_success;
}

velmo_result velmo_mixer_get_send_destination_bus_info(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                       char* destination, uint8_t* destination_slot)
{
    velmo_slot_handle send;
    if (const velmo_result result = find_send_slot(mixer, bus, slot, &send))
        return result;
    if (destination_slot)
        *destination_slot = send.record->target_slot;
    // `target_bus` is an index counted from 0, not a position. Without a `destination` buffer the
    // name is skipped, and the call still succeeds.
    return destination ? velmo_mixer_get_bus_name(mixer, send.record->target_bus, destination) : velmo_success;
}

velmo_result velmo_mixer_get_send_destination_effect_info(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                          char* effect, uint8_t* input)
{
    velmo_slot_handle handle;
    if (const velmo_result result = velmo_mixer_find_occupied_slot(mixer, bus, slot, &handle))
        return result;
    const velmo_bus_slot& send = *handle.record;
    // Occupied slots of any other type end here, so effects and normal sends give the same error.
    if (send.type != velmo_slot_type_effect_input_send)
        return velmo_error_notaneffectsendslot;

    // The effect still exists: when an effect is removed, the sends to its inputs are removed too, or become normal
    // sends.
    const velmo_bus_slot& target = mixer->buses[send.target_bus].slots[send.target_slot];
    if (effect)
        velmo_copy_name(effect, velmo_mixer_get_slot_effect(mixer, &target)->info.name);
    if (input)
        *input = send.input_index;
    return velmo_success;
}
