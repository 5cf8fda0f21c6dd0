// The mixer's list of ramps. A ramp (`velmo_tweener`) changes an effect parameter or the volume of a send gradually.
// Each parameter has at most one ramp. The list is sorted by bus, slot and parameter. The caller of these functions
// holds the mixer lock. Only adding a ramp allocates memory.
#pragma once

#include "dsp/velmo_tweener.h"
#include "velmo_tables.h"

#include <cstdint>
#include <span>

/// Starts a ramp. If the parameter already has a ramp, replaces it. Errors: velmo_error_outofmemory.
[[nodiscard]] velmo_result velmo_mixer_add_or_update_tweener(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot,
                                                             int16_t parameter, velmo_effect_parameter start,
                                                             velmo_effect_parameter target, uint32_t milliseconds,
                                                             uint32_t delay_frames);

/// Returns null if the parameter has no ramp. The pointer is valid until a ramp is started or removed, or an event is
/// queued.
velmo_tweener* velmo_mixer_find_tweener(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot, int16_t parameter);
/// Returns all ramps of a slot. The result is valid until a ramp is started or removed, or an event is queued.
std::span<velmo_tweener> velmo_mixer_find_slot_tweeners(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot);
/// Returns the time until the ramp ends, including its delay, rounded up. Returns 0 if the parameter has no ramp.
uint32_t velmo_mixer_get_remaining_ramp_milliseconds(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot,
                                                     int16_t parameter);

/// Sets the effect parameter or the volume of the send to the current value of the ramp.
void velmo_mixer_apply_tweener(velmo_mixer* mixer, const velmo_tweener* tweener);
/// Sets all parameters that have a ramp to their target values, and removes the ramps.
void velmo_mixer_finish_tweeners(velmo_mixer* mixer);

/// `tweener` may be null.
void velmo_mixer_remove_tweener(velmo_mixer* mixer, const velmo_tweener* tweener);
void velmo_mixer_remove_slot_tweeners(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot);
/// Called before a bus is removed. Removes the ramps of this bus, and corrects the bus indices of the other ramps.
void velmo_mixer_tweeners_hook_bus_removal(velmo_mixer* mixer, uint32_t bus_index);
