// Each bus has ten slots. A slot can contain an effect, or a send to another bus. The caller of these functions holds
// the mixer lock. velmo.h lists the errors.
#pragma once

#include "mixer/velmo_bus.h"
#include "velmo.h"

#include <cstdint>

/// A slot that was found by the name of its bus. Valid until a bus is added or removed.
struct velmo_slot_handle
{
    uint32_t bus_index;
    velmo_bus_slot* record;
};

/// Errors: velmo_error_invalidinput (the slot is above 9), velmo_error_busnotfound.
[[nodiscard]] velmo_result velmo_mixer_find_slot(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                 velmo_slot_handle* handle);
/// Like `velmo_mixer_find_slot`, but also fails if the slot is empty (velmo_error_slotempty).
[[nodiscard]] velmo_result velmo_mixer_find_occupied_slot(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                          velmo_slot_handle* handle);
[[nodiscard]] velmo_result velmo_mixer_get_slot_type(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                     velmo_slot_type* type);
[[nodiscard]] velmo_result velmo_mixer_clear_slot(velmo_mixer* mixer, const char* bus, uint8_t slot,
                                                  bool clear_dependent_sends, bool allow_slot_0);

// Effects

/// Returns the functions of the effect in this slot. The slot must contain an effect.
const velmo_custom_effect* velmo_mixer_get_slot_effect(velmo_mixer* mixer, const velmo_bus_slot* slot);

/// Destroys the effect instance in the slot, and empties the slot.
void velmo_mixer_free_slot_effect(velmo_mixer* mixer, velmo_bus_slot* slot);

/// If you add an effect while the mixer is running, call `velmo_mixer_allocate_buffers` before the next render.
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
/// Resets all effects, so that they forget earlier audio, for example the echoes of a reverb.
void velmo_mixer_reset_effects(velmo_mixer* mixer);
/// Tells all effects the new tempo and the new time signature. The change happens at the frame `frame_offset` of the
/// block.
void velmo_mixer_set_effects_tempo(velmo_mixer* mixer, uint16_t frame_offset, double bpm, uint16_t numerator,
                                   uint16_t denominator);
/// Replaces the instances of all effects by instances for another sample rate, with the same parameters. If one of the
/// new instances can't be created, all effects keep their old instances.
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
