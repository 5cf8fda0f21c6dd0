// A bus is one mixing channel: it collects signal, runs it through ten slots and goes to the output callback. Here
// are its record and the mixer's list of buses. The caller holds the mixer lock; velmo.h lists the errors.
#pragma once

#include "runtime/velmo_uuid.h"
#include "runtime/velmo_vector.h"
#include "velmo.h"

#include <cstdint>

struct velmo_buffer;

inline constexpr const char* velmo_main_bus_name = "main";

enum velmo_bus_kind : int32_t
{
    velmo_bus_kind_user = 0,
    velmo_bus_kind_track = 1,
    velmo_bus_kind_generator = 2
};

struct velmo_bus_slot
{
    velmo_slot_type type;

    // An effect
    uint32_t effect_index; ///< Position in the mixer's `effects`.
    uint32_t effect_version;
    void* instance; ///< Owned.

    // A send
    double volume; ///< In dB.
    uint32_t target_bus;
    uint8_t target_slot;
    uint8_t input_index; ///< The input of the target's effect, for a send to an effect input.
};

struct velmo_bus
{
    velmo_bus_kind kind;
    velmo_mixer* mixer;
    const float* input_buffer; ///< The caller's signal, or null.
    velmo_bus_slot slots[velmo_slots_per_bus];
    /// One for each input of each effect and at least one; null where nothing has arrived in this
    /// render. Element 0 is the bus's own signal.
    velmo_vector<velmo_buffer*> input_buffers;
    uint8_t last_slot;              ///< In the current render, the last slot that is occupied or that a send feeds.
    char name[velmo_name_capacity]; ///< Of a user bus.
    uint32_t generator_index;       ///< Of a generator's bus.
    uint32_t theme_index;           ///< Of a track's bus.
    uint32_t track_index;           ///< Of a track's bus.
    velmo_uuid uuid;                ///< A copy of its owner's, if it has an owner.
};

inline bool velmo_bus_slot_is_send(const velmo_bus_slot& slot)
{
    return slot.type == velmo_slot_type_send || slot.type == velmo_slot_type_effect_input_send;
}

inline int32_t velmo_get_task_id_from_bus_slot(uint32_t bus_index, uint8_t slot)
{
    return static_cast<int32_t>(bus_index * velmo_slots_per_bus + slot);
}

inline void velmo_get_bus_slot_from_task_id(int32_t task, uint32_t* bus_index, uint8_t* slot)
{
    *bus_index = static_cast<uint32_t>(task / velmo_slots_per_bus);
    *slot = static_cast<uint8_t>(task % velmo_slots_per_bus);
}

/// The element destructor of the mixer's `buses`.
void velmo_bus_destroy(velmo_bus* bus);
/// The bus's own name, its generator's, or "theme/track". `name` has room for `velmo_bus_name_capacity` bytes.
void velmo_bus_get_name(const velmo_bus* bus, char* name);
/// Where an input of the slot's effect lies in `input_buffers`; 0 when the slot holds no effect.
uint32_t velmo_bus_get_buffer_index(const velmo_bus* bus, uint8_t slot, uint8_t input_index);
/// The inputs of all effects in the first `slot_count` slots.
uint32_t velmo_bus_count_effect_inputs(const velmo_bus* bus, uint8_t slot_count);

/// Each of them has a bus, and no MIDI track has one.
bool velmo_mixer_has_audio_tracks(const velmo_mixer* mixer);
uint32_t velmo_mixer_get_bus_count(const velmo_mixer* mixer);

/// Whether a user bus or a generator has the name.
bool velmo_mixer_is_bus_name_taken(velmo_mixer* mixer, const char* name);

// The finders answer the 1-based position in `buses`, or 0.
uint32_t velmo_mixer_find_bus_by_name(velmo_mixer* mixer, const char* name);
uint32_t velmo_mixer_find_user_bus_by_name(velmo_mixer* mixer, const char* name);
uint32_t velmo_mixer_find_generator_bus_by_name(velmo_mixer* mixer, const char* generator);
uint32_t velmo_mixer_find_generator_bus(const velmo_mixer* mixer, uint32_t generator_index);
uint32_t velmo_mixer_find_track_bus(const velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index);

[[nodiscard]] velmo_result velmo_mixer_add_user_bus(velmo_mixer* mixer, const char* name, bool skip_default_effect,
                                                    bool skip_default_send);
/// These two do nothing if the owner has its bus. Without the defaults the owner needn't exist yet.
[[nodiscard]] velmo_result velmo_mixer_add_track_bus(velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index,
                                                     bool skip_default_effect, bool skip_default_send);
[[nodiscard]] velmo_result velmo_mixer_add_generator_bus(velmo_mixer* mixer, uint32_t generator_index,
                                                         bool skip_default_effect, bool skip_default_send);
[[nodiscard]] velmo_result velmo_mixer_remove_user_bus(velmo_mixer* mixer, const char* name);
/// Empties the sends to the bus, drops the action presets that work on it or on those sends, renumbers what refers to
/// later buses and rebuilds the task graph. Errors: running.
[[nodiscard]] velmo_result velmo_mixer_remove_bus(velmo_mixer* mixer, uint32_t index);

[[nodiscard]] velmo_result velmo_mixer_set_user_bus_name(velmo_mixer* mixer, const char* name, const char* new_name);
[[nodiscard]] velmo_result velmo_mixer_get_bus_name(velmo_mixer* mixer, uint32_t index, char* name);
[[nodiscard]] velmo_result velmo_mixer_get_bus_index(velmo_mixer* mixer, const char* name, uint32_t* index);
[[nodiscard]] velmo_result velmo_mixer_set_bus_input_buffer(velmo_mixer* mixer, const char* bus, const float* samples);
[[nodiscard]] velmo_result velmo_mixer_get_bus_input_buffer(velmo_mixer* mixer, const char* bus, const float** samples);

/// Derives the task graph from the buses: each slot follows the one before it and every send that feeds it.
[[nodiscard]] velmo_result velmo_mixer_rebuild_task_processor(velmo_mixer* mixer);
