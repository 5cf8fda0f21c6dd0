// Saves and loads the transition presets and transition options of a project.
#include "project/velmo_element_json.h"

#include "mixer/velmo_mixer.h"
#include "music/velmo_transition_option.h"
#include "music/velmo_transition_preset.h"

#include <span>

namespace
{

void write_preset(velmo_serializer* out, velmo_transition_preset& preset)
{
    velmo_serializer_append_json_string(out, "name", preset.name);
    velmo_serializer_append_uuid(out, &preset.uuid);
}

/// Writes the value of a transition option. Only one of these options contains an array, and its elements are doubles.
/// So other arrays aren't supported.
void write_data(velmo_serializer* out, const velmo_variant& data)
{
    // Three types hold a single value, and a bool is written as an integer. Every other type takes
    // the default branch and is treated as an array of doubles.
    switch (data.type)
    {
    case velmo_variant_type_int32: return velmo_serializer_append_int64(out, "data", data.value.as_int32);
    case velmo_variant_type_double: return velmo_serializer_append_double(out, "data", data.value.as_double);
    case velmo_variant_type_bool: return velmo_serializer_append_int64(out, "data", data.value.as_bool);
    default:
        velmo_serializer_append_array(out, "data", std::span(static_cast<const double*>(data.array), data.array_size),
                                      [out](double element) { velmo_serializer_append_double(out, nullptr, element); });
    }
}

// The type is written next to the data, because read_option needs it to choose between a single
// value and an array.
void velmo_transition_option_serialize(velmo_serializer* out, const velmo_transition_option& option)
{
    velmo_serializer_append_int64(out, "id", option.id);
    velmo_serializer_append_reference(out, "preset", out->mixer->transition_presets, option.preset);
    velmo_serializer_append_int64(out, "type", option.value.type);
    write_data(out, option.value);
}

// The caller must set the type of the variant first, because it selects the member of the value
// that is filled. Types other than double and int32 are read as a bool.
velmo_result read_scalar(const json_value* object, velmo_variant* data)
{
    uint8_t low_bits = 0;
    bool is_read = false;
    if (data->type == velmo_variant_type_double)
        is_read = velmo_serializer_find_json_double(object, "data", &data->value.as_double);
    else if (data->type == velmo_variant_type_int32)
        is_read = velmo_serializer_find_json_integer(object, "data", &data->value.as_int32);
    else if ((is_read = velmo_serializer_find_json_integer(object, "data", &low_bits)))
        data->value.as_bool = low_bits != 0;
    return is_read ? velmo_success : velmo_error_invalidinput;
}

/// Reads the value of a transition option that contains an array. There is only one such option, and its array contains
/// doubles. If the project claims that the array has another type, velmo_mixer_set_transition_option rejects it later.
velmo_result read_elements(const json_value* object, velmo_vector<double>* elements, velmo_variant* data)
{
    const auto read = [elements](const json_value* element)
    {
        double number = 0;
        if (!velmo_serializer_json_value_to_double(element, &number))
            return velmo_error_invalidinput;
        return velmo_vector_append(elements, number) ? velmo_success : velmo_error_outofmemory;
    };
    const velmo_result result = velmo_serializer_read_array(object, "data", velmo_presence::required, read);
    // The variant only borrows the buffer of the vector. The pointer is taken after the last
    // append, since growing the vector can move its buffer. The vector must outlive each use of
    // the variant.
    data->array = elements->data;
    data->array_size = elements->size;
    return result;
}

// Reads one option and sets it on the element that the scope names. The preset is resolved right
// away, so the presets must be loaded before any element with options.
velmo_result read_option(velmo_mixer* mixer, const json_value* object, const velmo_source_filter& scope)
{
    // Both numbers are read as 64-bit integers, so that they can be checked before they are
    // narrowed. The id is limited to the range of int32_t, so the later cast keeps its value.
    int64_t id = 0;
    int64_t type = 0;
    if (!velmo_serializer_find_json_integer(object, "id", &id, INT32_MIN, INT32_MAX) ||
        !velmo_serializer_find_json_integer(object, "type", &type))
        return velmo_error_invalidinput;
    const uint32_t preset = velmo_serializer_resolve_object_reference(object, "preset", mixer->transition_presets);
    if (!preset)
        return velmo_error_transitionpresetnotfound;
    // The range is checked before the cast to the enumeration. Types below the first array type
    // are then read as single values, the others as arrays.
    if (type < velmo_variant_type_int32 || type > velmo_variant_type_bool_array)
        return velmo_error_invalidinput;

    velmo_variant data{.type = static_cast<velmo_variant_type>(type)};
    velmo_vector<double> elements;
    // The vector is initialized for single values too, so that the same cleanup works on every
    // path.
    velmo_vector_initialize(&elements, &mixer->allocator);
    velmo_result result =
        type < velmo_variant_type_int32_array ? read_scalar(object, &data) : read_elements(object, &elements, &data);
    if (result == velmo_success)
        result = velmo_mixer_set_transition_option(mixer, &scope, static_cast<int32_t>(id), &data,
                                                   mixer->transition_presets[preset - 1].name, false);
    // The array must stay alive until the mixer call has returned, because the variant points into
    // it.
    velmo_vector_destroy(&elements);
    return result;
}

} // namespace

void velmo_transition_preset_array_serialize(velmo_serializer* out)
{
    velmo_object_array_serialize(out, "transition_presets", out->mixer->transition_presets, write_preset);
}

velmo_result velmo_serializer_parse_transition_presets(velmo_mixer* mixer, const json_value* root)
{
    const auto read = [mixer](const json_value* object)
    {
        // The mixer creates the preset from its name alone. The UUID is then stored in the last
        // preset, which is the one just added.
        if (const velmo_result result =
                velmo_mixer_add_transition_preset(mixer, velmo_serializer_find_json_string(object, "name"), nullptr))
            return result;
        return velmo_serializer_get_uuid(object, &velmo_vector_back(&mixer->transition_presets)->uuid);
    };
    return velmo_serializer_read_array(root, "transition_presets", velmo_presence::required, read);
}

void velmo_transition_option_array_serialize(velmo_serializer* out, const velmo_transition_options& options)
{
    velmo_object_array_serialize(out, "transition_options", options, velmo_transition_option_serialize);
}

// The same function serves themes, tracks, levels and variations, since the scope alone decides
// where the options are set. That element must already exist.
velmo_result velmo_transition_option_array_deserialize(velmo_mixer* mixer, const json_value* object,
                                                       const velmo_source_filter& scope)
{
    return velmo_serializer_read_array(object, "transition_options", velmo_presence::nullable,
                                       [&](const json_value* option) { return read_option(mixer, option, scope); });
}
