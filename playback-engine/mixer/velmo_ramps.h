// The mixer's list of running ramps: at most one for each effect parameter and each send volume, sorted by bus, slot
// and parameter. The caller holds the mixer lock. Only adding a ramp allocates.
#pragma once

#include "dsp/velmo_tweener.h"
#include "velmo_tables.h"

#include <cstdint>
#include <span>

/// Starts a ramp, in place of the one that the parameter may have. Errors: outofmemory.
[[nodiscard]] velmo_result velmo_mixer_add_or_update_tweener(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot,
                                                             int16_t parameter, velmo_effect_parameter start,
                                                             velmo_effect_parameter target, uint32_t milliseconds,
                                                             uint32_t delay_frames);

/// Null when the parameter has no ramp. Valid until the list changes.
velmo_tweener* velmo_mixer_find_tweener(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot, int16_t parameter);
/// All ramps of a slot. Valid until the list changes.
std::span<velmo_tweener> velmo_mixer_find_slot_tweeners(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot);
/// Rounded up, and with the delay; 0 when the parameter has no ramp.
uint32_t velmo_mixer_get_remaining_ramp_milliseconds(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot,
                                                     int16_t parameter);

/// Hands the ramp's current value to its effect or send.
void velmo_mixer_apply_tweener(velmo_mixer* mixer, const velmo_tweener* tweener);
/// Gives every ramp's parameter its target value and empties the list.
void velmo_mixer_finish_tweeners(velmo_mixer* mixer);

/// Null is harmless.
void velmo_mixer_remove_tweener(velmo_mixer* mixer, const velmo_tweener* tweener);
void velmo_mixer_remove_slot_tweeners(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot);
/// Drops the ramps of a bus that goes and renumbers those of later buses.
void velmo_mixer_tweeners_hook_bus_removal(velmo_mixer* mixer, uint32_t bus_index);
