// Saves and loads the generators of a project with their SFZ patches. For each patch, only the path of its SFZ file and
// its settings are saved. If the program has changed the opcodes of a loaded patch, these changes are lost.
#include "project/velmo_element_json.h"

#include "mixer/velmo_mixer.h"
#include "playback/velmo_sfz_generator.h"
#include "sfz/velmo_sfz_file.h"
#include "sfz/velmo_sfz_patch.h"
#include "sfz/velmo_sfz_player_record.h"

#include <limits>
#include <type_traits>

namespace
{

// These functions call `visit(key, member)` for each member that is saved. Both saving and loading use them.

template <typename Visit>
void visit_members(velmo_sfz_range<double>& range, Visit visit)
{
    // The keys repeat in other objects, such as the zone. This causes no conflict, because a range
    // is always written as a nested object of its own.
    visit("low", range.low);
    visit("high", range.high);
}

template <typename Visit>
void visit_members(velmo_sfz_zone& zone, Visit visit)
{
    // These strings are part of the saved format. If one is renamed, read_members doesn't find it
    // in an existing project and silently keeps the default value.
    visit("controller", zone.controller);
    visit("low", zone.low);
    visit("high", zone.high);
    visit("fade_in_low", zone.fade_in_low);
    visit("fade_in_high", zone.fade_in_high);
    visit("fade_out_low", zone.fade_out_low);
    visit("fade_out_high", zone.fade_out_high);
}

// The destination bus is missing here on purpose of the format: it is a position in the list of
// buses, and write_patch saves it as a reference. A new setting must be added here and also to
// apply_settings. Otherwise, it would be read from the project but never reach the patch.
template <typename Visit>
void visit_members(velmo_sfz_patch_settings& settings, Visit visit)
{
    visit("port", settings.port);
    visit("channel", settings.channel);
    visit("state", settings.state);
    visit("volume", settings.volume);
    visit("pan", settings.pan);
    visit("tune", settings.tune);
    visit("dynamics_expansion", settings.dynamics_expansion);
    visit("dynamics_expansion_controller", settings.dynamics_expansion_controller);
    visit("legato_release_volume_range", settings.legato_release_volume_range);
    visit("zone", settings.zone);
    visit("soft_voice_limit", settings.soft_voice_limit);
    visit("hard_voice_limit", settings.hard_voice_limit);
    visit("soft_voice_fade_out_time", settings.soft_voice_fade_out_time);
    visit("articulation", settings.articulation);
    visit("sequence_counters_reset_time", settings.sequence_counters_reset_time);
    visit("legato_same_note_release_time", settings.legato_same_note_release_time);
    visit("legato_amplitude_time", settings.legato_amplitude_time);
    visit("legato_offset_time", settings.legato_offset_time);
}

// Writes a record of any type that has a visit_members overload. Numbers become members of the
// current object. Other members become nested objects through a recursive call, which ends when a
// record contains only numbers. For example, the zone becomes an object with "controller", "low"
// and so on.
template <typename Record>
void write_members(velmo_serializer* out, Record& record)
{
    const auto write = [out]<typename Member>(const char* key, Member& member)
    {
        if constexpr (std::is_arithmetic_v<Member>)
            velmo_serializer_append_number(out, key, member);
        else
            velmo_serializer_append_object(out, key, [&] { write_members(out, member); });
    };
    visit_members(record, write);
}

/// Reads the members of `record` from a JSON object. If the object doesn't contain a member, the value in `record`
/// doesn't change. Returns false if a value is invalid.
template <typename Record>
bool read_members(const json_value* object, Record& record)
{
    // Starts as false if the value isn't an object. Since it is only changed with `&=`, nothing
    // can make it true again.
    bool is_valid = object->type == json_type_object;
    // The visitor can't stop visit_members early, so an invalid member is only noted in
    // `is_valid`, and the remaining members are still read.
    const auto read = [&]<typename Member>(const char* key, Member& member)
    {
        // A missing member must be told apart from an invalid one. The first keeps its value, and
        // only the second makes the whole record invalid.
        const json_value* value = velmo_serializer_find_json_value(object, key);
        if (!value)
            return;
        // The limits come from the type of the member. For a member of type uint8_t, 256 is
        // refused and not cut down to 0.
        if constexpr (std::is_integral_v<Member>)
            is_valid &= velmo_serializer_find_json_integer(object, key, &member, std::numeric_limits<Member>::min(),
                                                           std::numeric_limits<Member>::max());
        else if constexpr (std::is_floating_point_v<Member>)
            is_valid &= velmo_serializer_json_value_to_double(value, &member);
        else
            is_valid &= read_members(value, member);
    };
    visit_members(record, read);
    return is_valid;
}

// Writes the SFZ path, the load flags and the settings. read_patch loads the SFZ file again from
// the path and then applies the settings to it.
void write_patch(velmo_serializer* out, velmo_sfz_patch* patch)
{
    velmo_serializer_append_json_string(out, "filename", patch->content.files[0]->path.data);
    velmo_serializer_append_int64(out, "load_flags", patch->content.load_flags);
    // The setting counts buses from 1, and 0 means that there is none. A setting of 3 is written
    // as a reference to the bus with index 2. For 0, the member is left out, and read_patch gets 0
    // again.
    if (patch->settings.destination_bus != 0)
        velmo_serializer_append_bus_reference(out, patch->settings.destination_bus - 1);
    write_members(out, patch->settings);
}

void velmo_generator_serialize(velmo_serializer* out, velmo_generator& generator)
{
    velmo_serializer_append_json_string(out, "name", generator.name);
    velmo_serializer_append_uuid(out, &generator.uuid);
    // read_generator accepts only the type of SFZ players, so a generator of another type needs
    // its own code for loading.
    velmo_serializer_append_int64(out, "type", generator.generator_type);
    velmo_object_array_serialize(out, "patches", generator.player->patches, write_patch);
}

/// Calls the setter of each setting, because the setters refuse values that are out of range.
velmo_result apply_settings(velmo_mixer* mixer, const char* generator, uint32_t patch,
                            const velmo_sfz_patch_settings& settings)
{
    // Keeps the first error. After it, the remaining calls of `set` do nothing, so the settings
    // before the failure stay applied, and those after it don't.
    velmo_result result = velmo_success;
    // Supplies the arguments that the setters have in common: the mixer, the name of the generator
    // and the index of the patch. The number of values may vary, as the legato configuration takes
    // four at once.
    const auto set = [&](auto setter, auto... values)
    {
        if (result == velmo_success)
            result = setter(mixer, generator, patch, values...);
    };
    set(velmo_sfz_player_generator_set_patch_state, settings.state);
    set(velmo_mixer_sfz_player_generator_set_patch_volume, settings.volume);
    set(velmo_mixer_sfz_player_generator_set_patch_pan, settings.pan);
    set(velmo_mixer_sfz_player_generator_set_patch_tune, settings.tune);
    set(velmo_mixer_sfz_player_generator_set_patch_dynamics_expansion, settings.dynamics_expansion);
    set(velmo_sfz_player_generator_set_patch_dynamics_expansion_controller, settings.dynamics_expansion_controller);
    set(velmo_mixer_sfz_player_generator_set_patch_legato_release_volume_range, settings.legato_release_volume_range);
    set(velmo_mixer_sfz_player_generator_set_patch_zone, settings.zone);
    set(velmo_sfz_player_generator_set_patch_soft_voice_limit, settings.soft_voice_limit);
    set(velmo_sfz_player_generator_set_patch_hard_voice_limit, settings.hard_voice_limit);
    set(velmo_mixer_sfz_player_generator_set_patch_soft_voice_fade_out_time, settings.soft_voice_fade_out_time);
    set(velmo_sfz_player_generator_set_patch_articulation, settings.articulation);
    set(velmo_mixer_sfz_player_generator_set_patch_sequence_counters_reset_time, settings.sequence_counters_reset_time);
    set(velmo_mixer_sfz_player_generator_set_patch_legato_same_note_release_time,
        settings.legato_same_note_release_time);
    set(velmo_mixer_sfz_player_generator_set_patch_legato_configuration, settings.legato_amplitude_time.low,
        settings.legato_amplitude_time.high, settings.legato_offset_time.low, settings.legato_offset_time.high);
    // The port and channel aren't set here, because read_patch has already passed them to
    // velmo_sfz_player_generator_set_patch.
    return result;
}

/// Loads a patch of the project, and adds it to the generator that was loaded last.
velmo_result read_patch(velmo_mixer* mixer, const json_value* object)
{
    const char* path = velmo_serializer_find_json_string(object, "filename");
    uint32_t load_flags = 0;
    // Starts with the default settings. A setting that is missing in the project keeps its
    // default, and apply_settings then sets it like the others.
    velmo_sfz_patch_settings settings;
    // The path, flags and settings are all checked before the patch is added, so malformed values
    // don't cause an SFZ file to be loaded.
    if (!path || !velmo_serializer_find_json_integer(object, "load_flags", &load_flags, 0, UINT32_MAX) ||
        !read_members(object, settings))
        return velmo_error_invalidinput;
    // The position starts at 1, like `destination_bus`, so it can be stored there without
    // conversion. It is 0 both for a missing bus and for one that can't be found.
    const uint32_t bus = velmo_serializer_resolve_object_reference(object, "bus", mixer->buses);
    // Tells the two cases apart. Without a "bus" member, 0 is a valid result. If the member
    // exists, the bus it refers to is missing, and loading fails.
    if (!bus && velmo_serializer_find_json_value(object, "bus"))
        return velmo_error_busnotfound;

    // This is only the right generator because read_generator adds it directly before it reads its
    // patches.
    const velmo_generator* generator = velmo_vector_back(&mixer->generators);
    // The index must be taken before the patch is added. If the generator has 2 patches, the new
    // one is expected at index 2.
    const uint32_t index = generator->player->patches.size;
    if (const velmo_result result = velmo_sfz_player_generator_set_patch(
            mixer, generator->name, path, load_flags, nullptr, nullptr, nullptr, settings.port, settings.channel))
        return result;
    // Set the bus by its index, not by its name. If the bus belongs to a track or generator that hasn't been loaded
    // yet, the bus has no name.
    if (bus != velmo_mixer_find_generator_bus_by_name(mixer, generator->name))
        generator->player->patches[index]->settings.destination_bus = bus;
    // The setters look up the patch by its index, so this has to come after the patch was added.
    return apply_settings(mixer, generator->name, index, settings);
}

velmo_result read_generator(velmo_mixer* mixer, const json_value* object)
{
    int64_t type = 0;
    // Refuses unknown types before anything is added to the mixer.
    if (!velmo_serializer_find_json_integer(object, "type", &type) || type != velmo_generator_type_sfz_player)
        return velmo_error_invalidinput;
    if (const velmo_result result =
            velmo_mixer_add_sfz_player_generator(mixer, velmo_serializer_find_json_string(object, "name")))
        return result;
    // The patches can only be read once the generator exists, because read_patch looks it up at
    // the end of the list and uses its name.
    if (const velmo_result result =
            velmo_serializer_read_array(object, "patches", velmo_presence::nullable,
                                        [mixer](const json_value* patch) { return read_patch(mixer, patch); }))
        return result;
    // The generator is looked up again at the end of the list. Reading patches doesn't add
    // generators, so it is still the last one.
    return velmo_serializer_get_uuid(object, &velmo_vector_back(&mixer->generators)->uuid);
}

} // namespace

void velmo_generator_array_serialize(velmo_serializer* out)
{
    velmo_object_array_serialize(out, "generators", out->mixer->generators, velmo_generator_serialize);
}

// The buses must be loaded before this, because a patch may refer to one of them.
velmo_result velmo_generator_array_deserialize(velmo_mixer* mixer, const json_value* root)
{
    return velmo_serializer_read_array(root, "generators", velmo_presence::nullable,
                                       [mixer](const json_value* object) { return read_generator(mixer, object); });
}
