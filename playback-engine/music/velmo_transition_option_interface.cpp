// Implements the public functions of velmo_music.h that get and set transition options. There is one pair for each type
// of value.
#include "mixer/velmo_mixer.h"
#include "music/velmo_transition_option.h"
#include "runtime/velmo_utilities.h"
#include "velmo_music.h"

#include <algorithm>

namespace
{

/// The arguments that all functions for transition options have in common. In the functions that set an option,
/// `is_alone` is the parameter `exclusive`: if it is true, the option is only set for the first element that the filter
/// selects. It is removed from the other selected elements, and from the children of all selected elements. In the
/// functions that return an option, `is_alone` is the parameter `exact`: if it is true, the options of parent elements
/// are ignored.
struct address
{
    velmo_mixer* mixer;
    const velmo_source_filter* filter;
    int32_t option;
    const char* preset;
    bool is_alone;
};

// `value` may be a temporary of the caller. It lives until the whole expression that calls set()
// has been evaluated, so it outlasts the locked call.
velmo_result set(const address& at, const velmo_variant& value)
{
    return velmo_call_locked(at.mixer, velmo_mixer_set_transition_option, at.filter, at.option, &value, at.preset,
                             at.is_alone);
}

// `elements` has lost its type here, so `type` must name the type that the pointer really had.
// Each public function below makes this pair from its own parameter: `const double*` goes with
// velmo_variant_type_double_array.
velmo_result set_array(const address& at, velmo_variant_type type, const void* elements, uint32_t count)
{
    // A null pointer or a count of 0 is refused before the mixer is locked, so an option can't be
    // set to an empty array this way.
    return elements && count > 0 ? set(at, {.array = elements, .array_size = count, .type = type})
                                 : velmo_error_invalidinput;
}

/// Calls `read(const velmo_variant*)` with the value of the option while the mixer is locked. `read` must return false
/// if the value doesn't have the type that it expects.
template <typename Read>
velmo_result look_up(const address& at, Read read)
{
    // The lock is held until `read` has returned, because `found` is only a pointer to the value.
    // Once the lock is released, another thread may change or remove the option, so `read` must
    // copy what it needs.
    const velmo_lock_guard lock(&at.mixer->mixer_lock);
    const velmo_variant* found = nullptr;
    if (const velmo_result result =
            velmo_mixer_get_transition_option(at.mixer, at.filter, at.option, at.preset, at.is_alone, &found))
        return result;
    return read(found) ? velmo_success : velmo_error_invalidinput;
}

// `T` is deduced from both the getter and `value`, so a getter that doesn't fit the caller's
// pointer doesn't compile.
template <typename T>
velmo_result get(const address& at, bool (*getter)(const velmo_variant*, T*), T* value)
{
    // A null `value` only asks whether the option is set. The getter isn't called then, so the
    // type isn't checked either: for an option that holds an array of doubles,
    // velmo_get_transition_option_bool() succeeds with null, but returns velmo_error_invalidinput
    // with a pointer.
    return look_up(at, [&](const velmo_variant* found) { return !value || getter(found, value); });
}

// `count` works in both directions: it brings in the capacity of `elements` and takes out the full
// size of the stored array. With a capacity of 2 and 3 stored values, 2 are copied and `count`
// becomes 3.
template <typename T>
velmo_result get_array(const address& at, bool (*getter)(const velmo_variant*, const T**, uint32_t*), T* elements,
                       uint32_t* count)
{
    if (!count)
        return velmo_error_invalidinput;
    // `room` is a copy of the capacity, made before the getter overwrites `*count`. Without it,
    // std::min() would compare the stored size with itself, and the copy could run past the end of
    // the buffer.
    const auto copy = [&, room = *count](const velmo_variant* found)
    {
        const T* stored = nullptr;
        if (!getter(found, &stored, count))
            return false;
        // Null `elements` only asks for the size, so that a caller can allocate a buffer and call
        // again. The option may change between the two calls, since each one locks the mixer for
        // itself.
        if (elements)
            std::copy_n(stored, std::min(room, *count), elements);
        // A shortened copy counts as a success too. The caller notices it because `count` is then
        // larger than the capacity that was passed in.
        return true;
    };
    return look_up(at, copy);
}

} // namespace

// Needs neither a mixer nor its lock, since the type depends on the number of the option alone.
velmo_result velmo_get_transition_option_data_type(int32_t option, velmo_variant_type* type)
{
    const velmo_variant_type found = velmo_transition_option_get_type(option);
    if (found == velmo_variant_type_none)
        return velmo_error_invalidinput;
    // With a null `type`, the function only tells whether the option number is known.
    velmo_store_if_not_null(type, found);
    return velmo_success;
}

// The value isn't converted to the type of the option: an int32 for
// `velmo_option_agility_interval`, which takes a double, is refused with
// velmo_error_invaliddatatype.
velmo_result velmo_set_transition_option_int32(velmo_mixer* mixer, const velmo_source_filter* filter, int32_t option,
                                               int32_t value, const char* preset, bool exclusive)
{
    return set({mixer, filter, option, preset, exclusive},
               {.value = {.as_int32 = value}, .type = velmo_variant_type_int32});
}

velmo_result velmo_set_transition_option_double(velmo_mixer* mixer, const velmo_source_filter* filter, int32_t option,
                                                double value, const char* preset, bool exclusive)
{
    return set({mixer, filter, option, preset, exclusive},
               {.value = {.as_double = value}, .type = velmo_variant_type_double});
}

velmo_result velmo_set_transition_option_bool(velmo_mixer* mixer, const velmo_source_filter* filter, int32_t option,
                                              bool value, const char* preset, bool exclusive)
{
    return set({mixer, filter, option, preset, exclusive},
               {.value = {.as_bool = value}, .type = velmo_variant_type_bool});
}

velmo_result velmo_set_transition_option_int32_array(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                     int32_t option, const int32_t* elements, uint32_t count,
                                                     const char* preset, bool exclusive)
{
    return set_array({mixer, filter, option, preset, exclusive}, velmo_variant_type_int32_array, elements, count);
}

velmo_result velmo_set_transition_option_double_array(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                      int32_t option, const double* elements, uint32_t count,
                                                      const char* preset, bool exclusive)
{
    return set_array({mixer, filter, option, preset, exclusive}, velmo_variant_type_double_array, elements, count);
}

velmo_result velmo_set_transition_option_bool_array(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                    int32_t option, const bool* elements, uint32_t count,
                                                    const char* preset, bool exclusive)
{
    return set_array({mixer, filter, option, preset, exclusive}, velmo_variant_type_bool_array, elements, count);
}

velmo_result velmo_get_transition_option_int32(velmo_mixer* mixer, const velmo_source_filter* filter, int32_t option,
                                               const char* preset, bool exact, int32_t* value)
{
    return get({mixer, filter, option, preset, exact}, velmo_variant_get_int32, value);
}

velmo_result velmo_get_transition_option_double(velmo_mixer* mixer, const velmo_source_filter* filter, int32_t option,
                                                const char* preset, bool exact, double* value)
{
    return get({mixer, filter, option, preset, exact}, velmo_variant_get_double, value);
}

velmo_result velmo_get_transition_option_bool(velmo_mixer* mixer, const velmo_source_filter* filter, int32_t option,
                                              const char* preset, bool exact, bool* value)
{
    return get({mixer, filter, option, preset, exact}, velmo_variant_get_bool, value);
}

// As in the other functions for arrays, `count` is a number of elements, not of bytes, on the way
// in and on the way out.
velmo_result velmo_get_transition_option_int32_array(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                     int32_t option, const char* preset, bool exact, int32_t* elements,
                                                     uint32_t* count)
{
    return get_array({mixer, filter, option, preset, exact}, velmo_variant_get_int32_array, elements, count);
}

velmo_result velmo_get_transition_option_double_array(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                      int32_t option, const char* preset, bool exact, double* elements,
                                                      uint32_t* count)
{
    return get_array({mixer, filter, option, preset, exact}, velmo_variant_get_double_array, elements, count);
}

velmo_result velmo_get_transition_option_bool_array(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                    int32_t option, const char* preset, bool exact, bool* elements,
                                                    uint32_t* count)
{
    return get_array({mixer, filter, option, preset, exact}, velmo_variant_get_bool_array, elements, count);
}
