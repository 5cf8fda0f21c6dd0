// What the slots of a bus hold: effects with their parameters, and sends with their volumes. The caller holds the
// mixer lock; velmo.h lists the errors.
#pragma once

#include "mixer/velmo_bus.h"
#include "velmo.h"

#include <cstdint>

/// A slot that was looked up by its bus's name; valid until buses are added or removed.
struct velmo_slot_handle
{
    uint32_t bus_index;
    velmo_bus_slot* record;
};

/// Errors: invalidinput (a slot above 9), busnotfound.
[[nodiscard]] velmo_result velmo_mixer_find_slot(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                 velmo_slot_handle* handle);
/// Errors: those of `velmo_mixer_find_slot`, slotempty.
[[nodiscard]] velmo_result velmo_mixer_find_occupied_slot(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                          velmo_slot_handle* handle);
[[nodiscard]] velmo_result velmo_mixer_get_slot_type(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                     velmo_slot_type* type);
[[nodiscard]] velmo_result velmo_mixer_clear_slot(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                  bool clear_dependent_sends, bool allow_slot_0);

// Effects

/// The registered effect of a slot that holds one.
const velmo_custom_effect* velmo_mixer_get_slot_effect(velmo_mixer* mixer, const velmo_bus_slot* slot);

/// Destroys the instance and empties the slot.
void velmo_mixer_free_slot_effect(velmo_mixer* mixer, velmo_bus_slot* slot);

/// Who adds an effect while the mixer runs calls `velmo_mixer_allocate_buffers` before the next render.
[[nodiscard]] velmo_result velmo_mixer_add_effect(velmo_mixer* mixer, const char* bus, uint8_t slot, const char* effect,
                                                  bool version_given, uint32_t version, bool allow_slot_0,
                                                  bool allow_while_running);
[[nodiscard]] velmo_result velmo_mixer_get_effect_name(velmo_mixer* mixer, const char* bus, uint8_t slot, char* name);
[[nodiscard]] velmo_result velmo_mixer_set_effect_parameter(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                            uint8_t parameter, velmo_effect_parameter value,
                                                            uint32_t milliseconds, uint32_t delay_frames,
                                                            bool validate_only);
[[nodiscard]] velmo_result velmo_mixer_get_effect_parameter(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                            uint8_t parameter, velmo_effect_parameter* value,
                                                            uint32_t* remaining_milliseconds);
/// Clears every effect's running state.
void velmo_mixer_reset_effects(velmo_mixer* mixer);
/// Tells every effect the tempo and the time signature from that frame of the block on.
void velmo_mixer_set_effects_tempo(velmo_mixer* mixer, uint16_t frame_offset, double bpm, uint16_t numerator,
                                   uint16_t denominator);
/// Replaces every effect instance by one for the rate, with the same parameters: all of them or none.
[[nodiscard]] velmo_result velmo_mixer_recreate_effects(velmo_mixer* mixer, uint32_t sample_rate);

// Sends

[[nodiscard]] velmo_result velmo_mixer_add_send_to_bus(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                       const char* destination, uint8_t destination_slot,
                                                       bool check_for_cycles, double volume, velmo_bus_slot** added,
                                                       bool allow_while_running);
[[nodiscard]] velmo_result velmo_mixer_add_send_to_effect(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                          const char* destination, uint8_t destination_slot,
                                                          uint8_t input, double volume, bool check_for_cycles);
[[nodiscard]] velmo_result velmo_mixer_set_send_volume(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                       uint32_t milliseconds, uint32_t delay_frames, bool validate_only,
                                                       double volume);
[[nodiscard]] velmo_result velmo_mixer_get_send_volume(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                       double* volume, uint32_t* remaining_milliseconds);
[[nodiscard]] velmo_result velmo_mixer_get_send_destination_bus_info(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                                     char* destination, uint8_t* destination_slot);
[[nodiscard]] velmo_result velmo_mixer_get_send_destination_effect_info(velmo_mixer* mixer, const char* bus,
                                                                        uint8_t slot, char* effect, uint8_t* input);
