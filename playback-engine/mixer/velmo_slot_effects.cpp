/*
 * Manages the effects held in the slots of the mixer's buses: adding them, reading and changing
 * their parameters, resetting them, passing on the tempo, and rebuilding them for another sample
 * rate. A slot stores an index into `mixer->effects` and an instance pointer, and the work on the
 * instance goes through the callbacks of the effect found at that index. Calls that name a bus and
 * slot first resolve them to a `velmo_slot_handle`, then check the kind of slot, and only then
 * touch the instance. Parameter changes with a duration or delay become tweeners, which the render
 * applies later.
 */
#include "mixer/velmo_slot.h"

#include "mixer/velmo_mixer.h"
#include "mixer/velmo_names.h"
#include "mixer/velmo_ramps.h"

#include <cmath>
#include <cstring>

namespace
{

// The lookup fills `handle` before the type is checked, so `handle` may be set even if this
// returns an error. Callers use it only after success.
velmo_result find_effect_slot(velmo_mixer* mixer, const char* bus, uint8_t slot, velmo_slot_handle* handle)
{
    if (const velmo_result result = velmo_mixer_find_occupied_slot(mixer, bus, slot, handle))
        return result;
    return handle->record->type == velmo_slot_type_effect ? velmo_success : velmo_error_notaneffectslot;
}

// Valid parameter indices run from 0 to `parameter_count` - 1. An effect with one parameter
// accepts index 0 and refuses 1, and an effect without parameters refuses every index.
velmo_result find_effect_parameter(velmo_mixer* mixer, const char* bus, uint8_t slot, uint8_t parameter,
                                   velmo_slot_handle* handle)
{
    if (const velmo_result result = find_effect_slot(mixer, bus, slot, handle))
        return result;
    const uint8_t count = velmo_mixer_get_slot_effect(mixer, handle->record)->info.parameter_count;
    return parameter < count ? velmo_success : velmo_error_invalidinput;
}

velmo_result check_format(const velmo_effect_info& info, uint32_t sample_rate, uint8_t channels)
{
    // The sample rate is tested first, so an effect that supports neither the rate nor the
    // channels reports the sample rate.
    if (!info.supports_sample_rate(sample_rate, info.user_data))
        return velmo_error_unsupportedsamplerate;
    return info.supports_channels(channels, info.user_data) ? velmo_success : velmo_error_unsupportedchannelmapping;
}

/// Creates an instance of the effect and stores it in `slot`. If this fails, `slot` is unchanged.
velmo_result create_effect(velmo_mixer* mixer, uint32_t effect_index, uint32_t version, uint32_t sample_rate,
                           velmo_bus_slot* slot)
{
    const velmo_custom_effect& effect = mixer->effects[effect_index];
    // The rate comes from the argument and not from `mixer->sample_rate`, because
    // velmo_mixer_recreate_effects() builds instances for a different rate. The channel count is
    // the mixer's own in both cases.
    void* instance =
        effect.create_instance(version, sample_rate, mixer->channels, &mixer->allocator, effect.instance_user_data);
    if (!instance)
        return velmo_error_effecterror;
    *slot = {
        .type = velmo_slot_type_effect, .effect_index = effect_index, .effect_version = version, .instance = instance};
    return velmo_success;
}

/// Creates an instance of the same effect for another sample rate, with the same parameters, and stores it in the empty
/// slot `copy`. Even after a failure, `copy` may contain an instance. The caller has to free it.
velmo_result copy_effect(velmo_mixer* mixer, const velmo_bus_slot& original, uint32_t sample_rate, velmo_bus_slot* copy)
{
    const velmo_custom_effect* effect = velmo_mixer_get_slot_effect(mixer, &original);
    // Checking the format first means that an unsupported rate is reported before there is an
    // instance to free.
    if (const velmo_result result = check_format(effect->info, sample_rate, mixer->channels))
        return result;
    if (const velmo_result result =
            create_effect(mixer, original.effect_index, original.effect_version, sample_rate, copy))
        return result;

    // Reads each value from the live instance. If a parameter is in the middle of a ramp, the copy
    // gets the value reached so far, not the target.
    for (uint8_t index = 0; index < effect->info.parameter_count; ++index)
    {
        velmo_effect_parameter value;
        if (!effect->get_parameter(original.instance, index, &value, effect->instance_user_data) ||
            !effect->set_parameter(copy->instance, index, value, effect->instance_user_data))
            return velmo_error_effecterror;
    }
    return velmo_success;
}

// Visits the buses in order, and the slots of each bus in ascending order.
// velmo_mixer_recreate_effects() walks twice and relies on both walks having the same order.
// `visit` can't end the walk early, so a visitor that has failed must ignore the remaining slots
// itself.
template <typename Visit>
void for_each_effect_slot(velmo_mixer* mixer, Visit visit)
{
    for (velmo_bus& bus : mixer->buses)
        for (velmo_bus_slot& slot : bus.slots)
            if (slot.type == velmo_slot_type_effect)
                visit(slot);
}

// The ramp starts at the value that the effect reports now. A new ramp that replaces a running one
// therefore continues from the point reached, without a jump back to an older value.
velmo_result start_ramp(velmo_mixer* mixer, const velmo_slot_handle& handle, uint8_t slot, uint8_t parameter,
                        velmo_effect_parameter target, uint32_t milliseconds, uint32_t delay_frames)
{
    const velmo_custom_effect* effect = velmo_mixer_get_slot_effect(mixer, handle.record);
    velmo_effect_parameter current;
    if (!effect->get_parameter(handle.record->instance, parameter, &current, effect->instance_user_data))
        return velmo_error_effecterror;
    // Check the target value now. The effect would only refuse a wrong type, infinity or NaN at the end of the ramp,
    // when the error can't be reported any more.
    if (target.type != current.type ||
        (target.type == velmo_parameter_type_double && !std::isfinite(target.value.as_double)))
        return velmo_error_effecterror;
    return velmo_mixer_add_or_update_tweener(mixer, handle.bus_index, slot, parameter, current, target, milliseconds,
                                             delay_frames);
}

} // namespace

// `slot` must contain an effect. The index isn't checked here, and in a slot of another type it
// doesn't refer to an effect.
const velmo_custom_effect* velmo_mixer_get_slot_effect(velmo_mixer* mixer, const velmo_bus_slot* slot)
{
    return &mixer->effects[slot->effect_index];
}

// Passes the allocator that create_effect() gave to the instance, then resets the whole slot so
// that no pointer to the freed instance remains. Ramps and sends that refer to the slot aren't
// touched here.
void velmo_mixer_free_slot_effect(velmo_mixer* mixer, velmo_bus_slot* slot)
{
    const velmo_custom_effect* effect = velmo_mixer_get_slot_effect(mixer, slot);
    effect->free_instance(slot->instance, &mixer->allocator, effect->instance_user_data);
    *slot = {};
}

// The order of the checks decides which error is reported: the effect, its version and its format
// are examined before the bus is looked up. The slot is written only by the last step, so a
// refused call leaves it as it was.
velmo_result velmo_mixer_add_effect(velmo_mixer* mixer, const char* bus, uint8_t slot, const char* effect,
                                    bool version_given, uint32_t version, bool allow_slot_0, bool allow_while_running)
{
    if (velmo_mixer_is_running(mixer) && !allow_while_running)
        return velmo_error_running;
    // velmo_is_valid_name() can't be used here, because the name of an effect may contain '/'.
    if (slot >= velmo_slots_per_bus || !effect || !*effect || std::strlen(effect) >= velmo_name_capacity)
        return velmo_error_invalidinput;
    // On a normal bus, slot 0 is where the "Volume" effect lives, so filling it needs explicit
    // permission.
    if (slot == 0 && !allow_slot_0)
        return velmo_error_forbidden;

    // Positions count from 1, and 0 means that nothing was found. The effect at index 0 has
    // position 1, hence the `position - 1` below.
    const uint32_t position =
        velmo_find_position(mixer->effects, [effect](const velmo_custom_effect& candidate)
                            { return std::strncmp(candidate.info.name, effect, velmo_name_capacity) == 0; });
    if (!position)
        return velmo_error_effectnotfound;
    const velmo_effect_info& info = mixer->effects[position - 1].info;
    // Compatibility is only a question if the caller names a version. Otherwise the instance is
    // created with the version that the effect was registered with.
    if (version_given && !info.versions_compatible(version, info.user_data))
        return velmo_error_incompatibleversion;
    if (const velmo_result result = check_format(info, mixer->sample_rate, mixer->channels))
        return result;

    velmo_slot_handle handle;
    if (const velmo_result result = velmo_mixer_find_slot(mixer, bus, slot, &handle))
        return result;
    if (handle.record->type != velmo_slot_type_empty)
        return velmo_error_slotnotempty;
    return create_effect(mixer, position - 1, version_given ? version : info.version, mixer->sample_rate,
                         handle.record);
}

velmo_result velmo_mixer_get_effect_name(velmo_mixer* mixer, const char* bus, uint8_t slot, char* name)
{
    if (!name)
        return velmo_error_invalidinput;
    velmo_slot_handle handle;
    if (const velmo_result result = find_effect_slot(mixer, bus, slot, &handle))
        return result;
    velmo_copy_name(name, velmo_mixer_get_slot_effect(mixer, handle.record)->info.name);
    return velmo_success;
}

velmo_result velmo_mixer_set_effect_parameter(velmo_mixer* mixer, const char* bus, uint8_t slot, uint8_t parameter,
                                              velmo_effect_parameter value, uint32_t milliseconds,
                                              uint32_t delay_frames, bool validate_only)
{
    // Relies on `velmo_parameter_type_bool` being the highest type. A type of 3, for example, is
    // refused here before it can reach an effect.
    if (value.type > velmo_parameter_type_bool)
        return velmo_error_invalidinput;
    // A ramp with a duration needs a running mixer. A mere validation is exempt, and so is a delay
    // without a duration.
    if (!validate_only && milliseconds != 0 && !velmo_mixer_is_running(mixer))
        return velmo_error_notrunning;
    velmo_slot_handle handle;
    if (const velmo_result result = find_effect_parameter(mixer, bus, slot, parameter, &handle))
        return result;
    if (validate_only)
        return velmo_success;

    // A delay alone also takes this path: with 0 milliseconds and 480 frames, the change is left
    // to a tweener instead of being made now.
    if (milliseconds != 0 || delay_frames != 0)
        return start_ramp(mixer, handle, slot, parameter, value, milliseconds, delay_frames);
    const velmo_custom_effect* effect = velmo_mixer_get_slot_effect(mixer, handle.record);
    if (!effect->set_parameter(handle.record->instance, parameter, value, effect->instance_user_data))
        return velmo_error_effecterror;
    // A ramp left in place would overwrite the new value in the next block. It is removed only
    // after the effect has accepted the value, so a refused call doesn't stop a running ramp.
    velmo_mixer_remove_tweener(mixer, velmo_mixer_find_tweener(mixer, handle.bus_index, slot, parameter));
    return velmo_success;
}

velmo_result velmo_mixer_get_effect_parameter(velmo_mixer* mixer, const char* bus, uint8_t slot, uint8_t parameter,
                                              velmo_effect_parameter* value, uint32_t* remaining_milliseconds)
{
    // Cleared before any check, so the caller finds 0 here even if the call fails.
    if (remaining_milliseconds)
        *remaining_milliseconds = 0;
    if (!value)
        return velmo_error_invalidinput;
    velmo_slot_handle handle;
    if (const velmo_result result = find_effect_parameter(mixer, bus, slot, parameter, &handle))
        return result;

    const velmo_custom_effect* effect = velmo_mixer_get_slot_effect(mixer, handle.record);
    if (!effect->get_parameter(handle.record->instance, parameter, value, effect->instance_user_data))
        return velmo_error_effecterror;
    if (remaining_milliseconds)
        *remaining_milliseconds = velmo_mixer_get_remaining_ramp_milliseconds(mixer, handle.bus_index, slot, parameter);
    return velmo_success;
}

void velmo_mixer_reset_effects(velmo_mixer* mixer)
{
    const auto reset = [mixer](const velmo_bus_slot& slot)
    {
        const velmo_custom_effect* effect = velmo_mixer_get_slot_effect(mixer, &slot);
        effect->reset_processing_state(slot.instance, effect->instance_user_data);
    };
    for_each_effect_slot(mixer, reset);
}

// `set_tempo` and `set_time_signature` may be null, and each is tested separately, so an effect
// can ask for one without the other.
void velmo_mixer_set_effects_tempo(velmo_mixer* mixer, uint16_t frame_offset, double bpm, uint16_t numerator,
                                   uint16_t denominator)
{
    const auto announce = [&](const velmo_bus_slot& slot)
    {
        const velmo_custom_effect* effect = velmo_mixer_get_slot_effect(mixer, &slot);
        void* user_data = effect->instance_user_data;
        if (effect->set_tempo)
            effect->set_tempo(slot.instance, frame_offset, bpm, user_data);
        // `frame_offset` comes after the time signature here, but before the tempo in `set_tempo`.
        if (effect->set_time_signature)
            effect->set_time_signature(slot.instance, numerator, denominator, frame_offset, user_data);
    };
    for_each_effect_slot(mixer, announce);
}

// Works in two phases, so that either all effects are replaced or none. First a copy of each
// effect is made in `spares` while the slots stay untouched. Only when every copy has succeeded
// are they swapped in. `mixer->sample_rate` isn't changed here.
velmo_result velmo_mixer_recreate_effects(velmo_mixer* mixer, uint32_t sample_rate)
{
    velmo_vector<velmo_bus_slot> spares;
    velmo_vector_initialize(&spares, &mixer->allocator);

    velmo_result result = velmo_success;
    const auto make_spare = [&](const velmo_bus_slot& slot)
    {
        if (result != velmo_success)
            return;
        // The empty slot is appended before the copy is attempted. If copying the parameters
        // fails, the new instance is already in `spares` and gets freed below. If no instance was
        // created, the slot stays empty and is skipped there.
        velmo_bus_slot* spare = velmo_vector_append(&spares, {});
        result = spare ? copy_effect(mixer, slot, sample_rate, spare) : velmo_error_outofmemory;
    };
    for_each_effect_slot(mixer, make_spare);

    // The first effect visited gets the first spare, the second gets the second, and so on. The
    // lambda is `mutable` because it advances its own iterator during the walk.
    if (result == velmo_success)
        for_each_effect_slot(mixer,
                             [spare = spares.begin()](velmo_bus_slot& slot) mutable { std::swap(slot, *spare++); });

    // If all went well, `spares` now contains the old instances. Otherwise, it contains the new ones.
    for (velmo_bus_slot& spare : spares)
        if (spare.type == velmo_slot_type_effect)
            velmo_mixer_free_slot_effect(mixer, &spare);
    velmo_vector_destroy(&spares);
    return result;
}
