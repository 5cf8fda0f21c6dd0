// Saves and loads the buses of a project, with their effects and sends.
#include "project/velmo_element_json.h"

#include "mixer/velmo_mixer.h"
#include "music/velmo_theme.h"
#include "music/velmo_track.h"

#include <algorithm>
#include <cstring>

namespace
{

constexpr uint8_t last_slot = velmo_slots_per_bus - 1;

/// Returns the UUID of a bus. If the bus belongs to a track or a generator, this is the UUID of the track or generator.
velmo_uuid* get_bus_uuid(velmo_bus& bus)
{
    // The pointer leads into the mixer itself and isn't a copy. The indices of the bus must be
    // valid here, because they are used without a check.
    switch (bus.kind)
    {
    case velmo_bus_kind_track: return &bus.mixer->themes[bus.theme_index].tracks[bus.track_index].uuid;
    case velmo_bus_kind_generator: return &bus.mixer->generators[bus.generator_index].uuid;
    default: return &bus.uuid;
    }
}

// Parameters are written in the order of their indices, without the index itself. read_effect()
// counts the elements to find the index again, so the order is part of the format.
void write_effect(velmo_serializer* out, const velmo_bus_slot& slot)
{
    const velmo_custom_effect* effect = velmo_mixer_get_slot_effect(out->mixer, &slot);
    velmo_serializer_append_json_string(out, "name", effect->info.name);
    velmo_serializer_append_int64(out, "version", effect->info.version);
    // The list must be left out when it would be empty. The loader accepts a missing "parameters"
    // but refuses an empty array.
    if (effect->info.parameter_count == 0)
        return;

    velmo_serializer_begin_value(out, "parameters", "[");
    for (uint8_t index = 0; index < effect->info.parameter_count; ++index)
    {
        velmo_effect_parameter parameter;
        if (!effect->get_parameter(slot.instance, index, &parameter, effect->instance_user_data))
            return velmo_serializer_fail(out, velmo_error_effecterror);
        velmo_serializer_append_effect_parameter(out, nullptr, parameter);
    }
    velmo_serializer_append_string(out, "]");
}

// The number has to be stored because empty slots are skipped, so the position in the array
// doesn't tell which slot it is. With slots 0 and 4 in use, the array has two elements with the
// numbers 0 and 4.
void write_slot(velmo_serializer* out, const velmo_bus_slot& slot, uint8_t number)
{
    velmo_serializer_append_int64(out, "number", number);
    velmo_serializer_append_int64(out, "type", slot.type);
    // An effect has no target, so none of the members below are written for it.
    if (slot.type == velmo_slot_type_effect)
        return write_effect(out, slot);
    velmo_serializer_append_double(out, "volume", slot.volume);
    velmo_serializer_append_bus_reference(out, slot.target_bus);
    velmo_serializer_append_int64(out, "slot", slot.target_slot);
    if (slot.type == velmo_slot_type_effect_input_send)
        velmo_serializer_append_int64(out, "input", slot.input_index);
}

// Writes the members of one bus. A user bus is identified by its name, the other kinds by the UUID
// of their owner and, if the serializer writes indices, also by the position of the owner.
void velmo_bus_serialize(velmo_serializer* out, velmo_bus& bus)
{
    velmo_serializer_append_int64(out, "type", bus.kind);
    velmo_serializer_append_uuid(out, get_bus_uuid(bus));
    // Keeps the bus in step with its owner, so that both hold the same UUID after saving. For a
    // bus that uses its own UUID, this changes nothing.
    bus.uuid = *get_bus_uuid(bus);
    if (bus.kind == velmo_bus_kind_user)
        velmo_serializer_append_json_string(out, "name", bus.name);
    else if (velmo_serializer_writes_indices(out) && bus.kind == velmo_bus_kind_generator)
        velmo_serializer_append_int64(out, "generator", bus.generator_index);
    else if (velmo_serializer_writes_indices(out))
    {
        velmo_serializer_append_int64(out, "theme", bus.theme_index);
        velmo_serializer_append_int64(out, "track", bus.track_index);
    }

    velmo_serializer_begin_value(out, "slots", "[");
    for (uint8_t number = 0; number < velmo_slots_per_bus; ++number)
        if (bus.slots[number].type != velmo_slot_type_empty)
            velmo_serializer_append_object(out, nullptr, [&] { write_slot(out, bus.slots[number], number); });
    velmo_serializer_append_string(out, "]");
}

/// Searches the array `key` of a JSON object for the element with this UUID, and stores its index. Returns false if
/// there is no such element. Call this for tracks and generators, because the mixer doesn't contain them yet when the
/// buses are loaded.
bool find_index_of_uuid(const json_value* object, const char* key, const char* uuid, uint32_t* index)
{
    *index = 0;
    // Elements without a UUID don't match, but they still count. If the third element matches, the
    // index is 2. The UUIDs are compared as text, so two different Base64 spellings of the same
    // bytes don't match.
    const json_item* element = velmo_serializer_find_first_element(velmo_serializer_find_json_value(object, key));
    for (; element; element = element->next, ++*index)
        if (const char* own = velmo_serializer_find_json_string(&element->value, "uuid");
            own && std::strcmp(own, uuid) == 0)
            return true;
    return false;
}

// Searches the themes in the order of the project and stops at the first match. Both indices are
// positions in the JSON arrays, so they fit the mixer only if themes and tracks are later added in
// the same order. Use them only if the result is true.
bool velmo_serializer_find_track_from_uuid(const json_value* root, const char* uuid, uint32_t* theme_index,
                                           uint32_t* track_index)
{
    *theme_index = 0;
    const json_item* theme = velmo_serializer_find_first_element(velmo_serializer_find_json_value(root, "themes"));
    for (; theme; theme = theme->next, ++*theme_index)
        if (find_index_of_uuid(&theme->value, "tracks", uuid, track_index))
            return true;
    return false;
}

// The upper limit keeps negative and very large numbers from being cut down to an index that looks
// valid.
bool read_index(const json_value* object, const char* key, uint32_t* index)
{
    return velmo_serializer_find_json_integer(object, key, index, 0, INT32_MAX);
}

// Adds the bus for one JSON object. For a track or a generator, a UUID takes precedence, and the
// indices are read only if there is none. An unknown UUID therefore gives a "not found" error even
// if valid indices stand next to it. Without a UUID, missing or bad indices give
// velmo_error_invalidinput.
velmo_result add_bus(velmo_mixer* mixer, const json_value* root, const json_value* object, velmo_bus_kind kind)
{
    if (kind == velmo_bus_kind_user)
        return velmo_mixer_add_user_bus(mixer, velmo_serializer_find_json_string(object, "name"), true, true);

    const char* uuid = velmo_serializer_find_json_string(object, "uuid");
    uint32_t owner = 0;
    if (kind == velmo_bus_kind_generator)
    {
        if (uuid ? find_index_of_uuid(root, "generators", uuid, &owner) : read_index(object, "generator", &owner))
            return velmo_mixer_add_generator_bus(mixer, owner, true, true);
        return uuid ? velmo_error_generatornotfound : velmo_error_invalidinput;
    }
    uint32_t theme = 0;
    if (uuid ? velmo_serializer_find_track_from_uuid(root, uuid, &theme, &owner)
             : read_index(object, "theme", &theme) && read_index(object, "track", &owner))
        return velmo_mixer_add_track_bus(mixer, theme, owner, true, true);
    return uuid ? velmo_error_tracknotfound : velmo_error_invalidinput;
}

velmo_result read_bus(velmo_mixer* mixer, const json_value* root, const json_value* object)
{
    velmo_bus_kind kind{};
    if (!velmo_serializer_find_json_integer(object, "type", &kind, velmo_bus_kind_user, velmo_bus_kind_generator))
        return velmo_error_invalidinput;
    // This is the position that a newly appended bus gets. With three buses before the call, the
    // new one is at index 3, and its UUID is stored there. If the size is still 3 afterwards,
    // nothing was added.
    const uint32_t index = mixer->buses.size;
    if (const velmo_result result = add_bus(mixer, root, object, kind))
        return result;
    // If the track or generator already had a bus, no new bus was added. Such a project is invalid.
    return index < mixer->buses.size ? velmo_serializer_get_uuid(object, &mixer->buses[index].uuid)
                                     : velmo_error_invalidinput;
}

// Tells whether the owner of a bus is missing. The buses are loaded before their owners, so this
// can only be checked once the tracks and generators exist. A MIDI track doesn't count as an
// owner, and a user bus needs none.
bool is_orphan(const velmo_bus& bus)
{
    if (bus.kind != velmo_bus_kind_track)
        return bus.kind == velmo_bus_kind_generator && bus.generator_index >= bus.mixer->generators.size;
    const velmo_theme* theme = velmo_vector_find_at(&bus.mixer->themes, bus.theme_index);
    const velmo_track* track = theme ? velmo_vector_find_at(&theme->tracks, bus.track_index) : nullptr;
    return !track || velmo_track_is_midi(track);
}

velmo_result read_effect(velmo_mixer* mixer, const json_value* object, const char* bus, uint8_t slot)
{
    uint32_t version = 0;
    if (!velmo_serializer_find_json_integer(object, "version", &version, 0, UINT32_MAX))
        return velmo_error_invalidinput;
    // The effect must be in its slot before the parameters are read, because each of them is set
    // on the effect in that slot. If a parameter fails, the effect stays in the mixer.
    if (const velmo_result result = velmo_mixer_add_effect(
            mixer, bus, slot, velmo_serializer_find_json_string(object, "name"), true, version, true, false))
        return result;

    // `index` can't overflow. No effect has 256 parameters, so setting a parameter fails before that, and the loop
    // ends.
    uint8_t index = 0;
    const auto read = [&](const json_value* element)
    {
        velmo_effect_parameter parameter;
        if (const velmo_result result = velmo_serializer_parse_effect_parameter(element, &parameter))
            return result;
        return velmo_mixer_set_effect_parameter(mixer, bus, slot, index++, parameter, 0, 0, false);
    };
    return velmo_serializer_read_array(object, "parameters", velmo_presence::omittable, read);
}

// Reads a send to a bus or to an input of an effect. The target bus may come later in the project
// than this one, because all buses exist before the first slot is read.
velmo_result read_send(velmo_mixer* mixer, const json_value* object, const char* bus, uint8_t slot,
                       velmo_slot_type type)
{
    double volume = 0;
    if (!velmo_serializer_find_json_double(object, "volume", &volume))
        return velmo_error_invalidinput;
    char target[velmo_bus_name_capacity];
    // The resolver counts from 1 and returns 0 if nothing matches, while the mixer counts from 0.
    // Position 3 becomes index 2. A 0 wraps around to the largest uint32_t, which is no index of a
    // bus.
    if (velmo_mixer_get_bus_name(mixer, velmo_serializer_resolve_object_reference(object, "bus", mixer->buses) - 1,
                                 target) != velmo_success)
        return velmo_error_busnotfound;
    uint8_t target_slot = 0;
    if (!velmo_serializer_find_json_integer(object, "slot", &target_slot, 0, last_slot))
        return velmo_error_invalidinput;

    // Only the other type of send has an input, so a plain send is added before "input" is
    // required.
    if (type == velmo_slot_type_send)
        return velmo_mixer_add_send_to_bus(mixer, bus, slot, target, target_slot, false, volume, nullptr, false);
    uint8_t input = 0;
    if (!velmo_serializer_find_json_integer(object, "input", &input, 0, UINT8_MAX))
        return velmo_error_invalidinput;
    return velmo_mixer_add_send_to_effect(mixer, bus, slot, target, target_slot, input, volume, false);
}

// Handles one slot in one of the two passes. Number and type are checked in both passes, but an
// effect is added only in the first and a send only in the second. In the other pass, the slot
// counts as a success without being loaded.
velmo_result velmo_bus_slot_deserialize(velmo_mixer* mixer, const json_value* object, const char* bus, bool reads_sends)
{
    uint8_t slot = 0;
    velmo_slot_type type{};
    if (!velmo_serializer_find_json_integer(object, "number", &slot, 0, last_slot) ||
        !velmo_serializer_find_json_integer(object, "type", &type, velmo_slot_type_effect,
                                            velmo_slot_type_effect_input_send))
        return velmo_error_invalidinput;
    if (type == velmo_slot_type_effect)
        return reads_sends ? velmo_success : read_effect(mixer, object, bus, slot);
    return reads_sends ? read_send(mixer, object, bus, slot, type) : velmo_success;
}

velmo_result read_slots(velmo_mixer* mixer, const json_value* root, bool reads_sends)
{
    // The pointer moves along with the JSON array, so the first object belongs to the first bus of
    // the mixer, and so on. This holds only if the buses were added in the order of the array and
    // none was added, removed or moved since.
    const velmo_bus* bus = mixer->buses.begin();
    const auto read = [&](const json_value* object)
    {
        char name[velmo_bus_name_capacity];
        velmo_bus_get_name(bus++, name);
        const json_value* slots = velmo_serializer_find_json_value(object, "slots");
        // Unlike the lists that velmo_serializer_read_array() reads, this one may be empty,
        // because a bus without effects and sends is saved with "slots" : []. That is why the loop
        // is written out here.
        velmo_result result = slots && slots->type == json_type_array ? velmo_success : velmo_error_invalidinput;
        for (const json_item* slot = velmo_serializer_find_first_element(slots); slot && result == velmo_success;
             slot = slot->next)
            result = velmo_bus_slot_deserialize(mixer, &slot->value, name, reads_sends);
        return result;
    };
    return velmo_serializer_read_array(root, "buses", velmo_presence::required, read);
}

} // namespace

void velmo_bus_array_serialize(velmo_serializer* out)
{
    velmo_object_array_serialize(out, "buses", out->mixer->buses, velmo_bus_serialize);
}

void velmo_serializer_append_bus_reference(velmo_serializer* out, int64_t index)
{
    // The index may come from a send whose target doesn't exist, so it is looked up with a check
    // instead of being used directly.
    velmo_bus* bus = velmo_vector_find_at(&out->mixer->buses, index);
    if (!bus)
        return velmo_serializer_fail(out, velmo_error_busnotfound);
    velmo_serializer_append_object_reference(out, "bus", static_cast<uint32_t>(index), get_bus_uuid(*bus));
    bus->uuid = *get_bus_uuid(*bus);
}

// Adds the buses without their slots. The main bus is looked for only after the whole array is
// read, so it may stand at any position in it.
velmo_result velmo_bus_array_deserialize(velmo_mixer* mixer, const json_value* root)
{
    if (const velmo_result result =
            velmo_serializer_read_array(root, "buses", velmo_presence::required,
                                        [&](const json_value* object) { return read_bus(mixer, root, object); }))
        return result;
    return velmo_mixer_find_user_bus_by_name(mixer, velmo_main_bus_name) ? velmo_success : velmo_error_busnotfound;
}

velmo_result velmo_bus_slot_array_deserialize(velmo_mixer* mixer, const json_value* root)
{
    // This must come after the tracks and generators are loaded. Before that, their buses would
    // look like orphans, and the project would be refused.
    if (std::ranges::any_of(mixer->buses, is_orphan))
        return velmo_error_invalidinput;
    // Load the effects first. Some sends lead to an input of an effect, which must already exist.
    for (const bool reads_sends : {false, true})
        if (const velmo_result result = read_slots(mixer, root, reads_sends))
            return result;
    // The check comes last, when all effects and sends are in place.
    return velmo_task_processor_verify(&mixer->task_processor);
}
