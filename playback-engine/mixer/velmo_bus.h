// A bus is a channel of the mixer. It collects audio, processes it in its ten slots, and passes it to the output
// callback. A slot contains an effect or a send to another bus. The caller of these functions holds the mixer lock.
// velmo.h lists the errors that the functions return.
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

    // These members are only used if the slot contains an effect.
    uint32_t effect_index; ///< Index in the `effects` of the mixer.
    uint32_t effect_version;
    void* instance; ///< Owned by the slot.

    // These members are only used if the slot contains a send.
    double volume; ///< In decibels.
    uint32_t target_bus;
    uint8_t target_slot;
    uint8_t input_index; ///< The input of the target effect. Only for `velmo_slot_type_effect_input_send`.
};

struct velmo_bus
{
    velmo_bus_kind kind;
    velmo_mixer* mixer;
    /// Audio that is added to the bus. It comes from the program that uses the engine. Not owned. May be null.
    const float* input_buffer;
    velmo_bus_slot slots[velmo_slots_per_bus];
    /// The audio that has arrived in the current render. Element 0 is the signal of the bus. For audio that is sent to
    /// an input of an effect, velmo_bus_get_buffer_index returns the index. An element is null if no audio has arrived
    /// there.
    velmo_vector<velmo_buffer*> input_buffers;
    /// The last slot that has to be processed. After this slot, the audio of the bus is complete. The slot can be
    /// empty, because other buses can send audio to an empty slot.
    uint8_t last_slot;
    char name[velmo_name_capacity]; ///< Only for user buses.
    uint32_t generator_index;       ///< Only for buses of generators.
    uint32_t theme_index;           ///< Only for buses of tracks.
    uint32_t track_index;           ///< Only for buses of tracks.
    velmo_uuid uuid;                ///< The bus of a track or a generator has the same UUID as its owner.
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

/// Frees the effects of a bus. The mixer's vector `buses` does this automatically when it removes an element.
void velmo_bus_destroy(velmo_bus* bus);
/// Writes the name of the bus. The bus of a generator has the name of the generator, and the bus of a track is called
/// "theme/track". `name` must have room for `velmo_bus_name_capacity` bytes.
void velmo_bus_get_name(const velmo_bus* bus, char* name);
/// Returns the index in `input_buffers` for an input of the effect in this slot. Returns 0 if the slot contains no
/// effect.
uint32_t velmo_bus_get_buffer_index(const velmo_bus* bus, uint8_t slot, uint8_t input_index);
/// Returns the number of inputs that the effects in the first `slot_count` slots have together.
uint32_t velmo_bus_count_effect_inputs(const velmo_bus* bus, uint8_t slot_count);

/// Returns true if any bus belongs to a track. Only audio tracks have buses, MIDI tracks don't.
bool velmo_mixer_has_audio_tracks(const velmo_mixer* mixer);
uint32_t velmo_mixer_get_bus_count(const velmo_mixer* mixer);

/// Returns true if there is a bus with this name. The bus of a generator has the name of the generator.
bool velmo_mixer_is_bus_name_taken(velmo_mixer* mixer, const char* name);

// These functions return the position of the bus in `buses`, counted from 1, or 0 if the bus doesn't exist.
uint32_t velmo_mixer_find_bus_by_name(velmo_mixer* mixer, const char* name);
uint32_t velmo_mixer_find_user_bus_by_name(velmo_mixer* mixer, const char* name);
uint32_t velmo_mixer_find_generator_bus_by_name(velmo_mixer* mixer, const char* generator);
uint32_t velmo_mixer_find_generator_bus(const velmo_mixer* mixer, uint32_t generator_index);
uint32_t velmo_mixer_find_track_bus(const velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index);

[[nodiscard]] velmo_result velmo_mixer_add_user_bus(velmo_mixer* mixer, const char* name, bool skip_default_effect,
                                                    bool skip_default_send);
/// These two functions do nothing if the track or generator already has a bus. If both `skip_default_effect` and
/// `skip_default_send` are true, the track or generator with this index can also be added later.
[[nodiscard]] velmo_result velmo_mixer_add_track_bus(velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index,
                                                     bool skip_default_effect, bool skip_default_send);
[[nodiscard]] velmo_result velmo_mixer_add_generator_bus(velmo_mixer* mixer, uint32_t generator_index,
                                                         bool skip_default_effect, bool skip_default_send);
[[nodiscard]] velmo_result velmo_mixer_remove_user_bus(velmo_mixer* mixer, const char* name);
/// Removes a bus, all sends to it, and all action presets that use the bus or one of these sends. Corrects everything
/// that refers to a later bus by its index. Errors: velmo_error_running.
[[nodiscard]] velmo_result velmo_mixer_remove_bus(velmo_mixer* mixer, uint32_t index);

[[nodiscard]] velmo_result velmo_mixer_set_user_bus_name(velmo_mixer* mixer, const char* name, const char* new_name);
[[nodiscard]] velmo_result velmo_mixer_get_bus_name(velmo_mixer* mixer, uint32_t index, char* name);
[[nodiscard]] velmo_result velmo_mixer_get_bus_index(velmo_mixer* mixer, const char* name, uint32_t* index);
[[nodiscard]] velmo_result velmo_mixer_set_bus_input_buffer(velmo_mixer* mixer, const char* bus, const float* samples);
[[nodiscard]] velmo_result velmo_mixer_get_bus_input_buffer(velmo_mixer* mixer, const char* bus, const float** samples);

/// Creates a new task graph from the buses. In this graph, each slot depends on the previous slot of its bus. If a send
/// adds audio at a slot of another bus, that slot also depends on the slot of the send.
[[nodiscard]] velmo_result velmo_mixer_rebuild_task_processor(velmo_mixer* mixer);
