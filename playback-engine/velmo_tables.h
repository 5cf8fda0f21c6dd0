// The records that cross the engine's boundary: the function tables that the embedding program fills, and the values
// that the engine hands out. The engine copies every table that it is given.
#pragma once

#include "velmo_result.h"

#include <cstddef>
#include <cstdint>

struct velmo_mixer;

/// Room for the name of a bus, generator, theme, preset or effect: 1 to 31 characters and the terminator.
inline constexpr size_t velmo_name_capacity = 32;
/// Room for the full name of any bus.
inline constexpr size_t velmo_bus_name_capacity = 64;
inline constexpr size_t velmo_decoder_name_capacity = 16;
inline constexpr uint8_t velmo_max_effect_inputs = 8;

/// How the engine allocates. An instance is freed with the table that it was created with, never with another.
struct velmo_memory_functions
{
    /// Aligned for any type; null when memory is exhausted.
    void* (*malloc)(uint64_t size, void* user_data);
    void (*free)(void* pointer, void* user_data);
    /// Never called with a null pointer. A failure returns null and leaves the block untouched.
    void* (*realloc)(void* pointer, uint64_t size, void* user_data);
    void* user_data;
};

/// What a reader's `read` returns in place of a count.
inline constexpr int64_t velmo_read_would_block = -1;
inline constexpr int64_t velmo_read_error = -2;

/// How the engine reads files. Instances are called from the preloader's workers as well.
struct velmo_data_reader_functions
{
    void* (*create_instance)(const velmo_memory_functions* memory, void* user_data);
    bool (*open)(void* instance, const char* path);
    /// The instance stays valid and may be opened again.
    void (*close)(void* instance);
    /// The number of bytes delivered (fewer only at the end), `velmo_read_would_block` or `velmo_read_error`.
    int64_t (*read)(void* instance, void* buffer, int64_t size, uint8_t blocking_allowed);
    /// False for a position beyond the size.
    bool (*seek)(void* instance, uint64_t position);
    uint64_t (*get_size)(void* instance);
    uint64_t (*get_position)(void* instance);
    /// Closes the file if it is open.
    void (*free_instance)(void* instance, const velmo_memory_functions* memory);
    void* user_data;
};

/// Turns a file into interleaved float frames. Instances are called from the preloader's workers as well.
struct velmo_decoder
{
    char name[velmo_decoder_name_capacity];
    void* (*create_instance)(const velmo_memory_functions* memory, void* user_data);
    /// Errors: unknownformat and invalidformat (the next decoder is tried); reading, outofmemory and
    /// unsupportedchannelmapping (the search ends).
    velmo_result (*open)(void* instance, const velmo_data_reader_functions* reader, void* reader_instance);
    void (*close)(void* instance);
    /// Decodes up to `*frames` frames and stores how many it delivered: fewer only at the end of the stream.
    velmo_result (*read)(void* instance, float* samples, uint32_t* frames);
    velmo_result (*seek)(void* instance, uint32_t frame);
    uint32_t (*get_position)(void* instance);
    uint32_t (*get_length)(void* instance);
    uint32_t (*get_sample_rate)(void* instance);
    uint8_t (*get_channels)(void* instance);
    /// Also releases what `open` acquired: the engine never calls `close`.
    void (*free_instance)(void* instance, const velmo_memory_functions* memory);
    void* user_data;
};

using velmo_parameter_type = uint32_t;

inline constexpr velmo_parameter_type velmo_parameter_type_double = 0;
inline constexpr velmo_parameter_type velmo_parameter_type_int32 = 1;
inline constexpr velmo_parameter_type velmo_parameter_type_bool = 2;

union velmo_parameter_value
{
    double as_double;
    int32_t as_int32;
    bool as_bool;
};

struct velmo_effect_parameter
{
    velmo_parameter_type type;
    velmo_parameter_value value;
};

constexpr velmo_effect_parameter velmo_double_parameter(double value)
{
    return {velmo_parameter_type_double, {.as_double = value}};
}

constexpr velmo_effect_parameter velmo_int32_parameter(int32_t value)
{
    return {velmo_parameter_type_int32, {.as_int32 = value}};
}

constexpr velmo_effect_parameter velmo_bool_parameter(bool value)
{
    return {velmo_parameter_type_bool, {.as_bool = value}};
}

/// What an effect says about itself. The text functions write short names: `velmo_name_capacity` bytes are enough.
struct velmo_effect_info
{
    char name[velmo_name_capacity];
    uint32_t version;
    bool (*versions_compatible)(uint32_t version, void* user_data);
    /// With 0 parameters the six functions that describe them may be null.
    uint8_t parameter_count;
    void (*get_parameter_descriptive_name)(uint8_t index, char* out);
    void (*get_parameter_value_unit_label)(uint8_t index, char* out);
    velmo_parameter_type (*get_parameter_type)(uint8_t index);
    void (*get_double_parameter_range)(uint8_t index, double* minimum, double* maximum);
    void (*get_int32_parameter_range)(uint8_t index, int32_t* minimum, int32_t* maximum);
    void (*get_int32_option_parameter_descriptive_name)(uint8_t index, int32_t option, char* out);
    /// 1 to `velmo_max_effect_inputs`.
    uint8_t input_count;
    void (*get_input_descriptive_name)(uint8_t input, char* out);
    bool (*supports_sample_rate)(uint32_t rate, void* user_data);
    bool (*supports_channels)(uint8_t channels, void* user_data);
    void* user_data;
};

/// A processor that lives in a bus slot. Instances are called under the mixer lock only.
struct velmo_custom_effect
{
    velmo_effect_info info;
    void* (*create_instance)(uint32_t version, uint32_t sample_rate, uint8_t channels,
                             const velmo_memory_functions* memory, void* instance_user_data);
    bool (*get_parameter)(void* instance, uint8_t index, velmo_effect_parameter* out, void* instance_user_data);
    bool (*set_parameter)(void* instance, uint8_t index, velmo_effect_parameter value, void* instance_user_data);
    /// Audio thread. `inputs` holds `velmo_max_effect_inputs` pointers; `output` may be one of them.
    void (*process)(void* instance, const float* const* inputs, uint16_t frames, float* output,
                    void* instance_user_data);
    /// True when silent inputs would give silence. May be null.
    bool (*is_silent)(void* instance, void* instance_user_data);
    void (*reset_processing_state)(void* instance, void* instance_user_data);
    /// May be null.
    void (*set_tempo)(void* instance, uint16_t frame_offset, double bpm, void* instance_user_data);
    /// May be null.
    void (*set_time_signature)(void* instance, uint16_t numerator, uint16_t denominator, uint16_t frame_offset,
                               void* instance_user_data);
    uint32_t (*get_latency)(void* instance, void* instance_user_data);
    void (*free_instance)(void* instance, const velmo_memory_functions* memory, void* instance_user_data);
    void* instance_user_data;
};

/// Stretches time and shifts pitch for the SFZ player. Instances are called under the mixer lock only.
struct velmo_time_stretcher
{
    void* (*create_instance)(float quality, uint32_t sample_rate, uint8_t channels,
                             const velmo_memory_functions* memory, void* user_data);
    void (*delete_instance)(void* instance, const velmo_memory_functions* memory);
    /// How much of the coming output is made already, and keeps its factors. May be null.
    uint32_t (*get_latency_frames)(void* instance);
    uint32_t (*get_required_input_frames)(void* instance, uint32_t output_frames);
    /// Consumes the interleaved input and returns the number of frames that it wrote; 0 once the source has drained.
    int32_t (*process)(void* instance, const float* input, uint32_t input_frames, float* output);
    /// 0 on success, anything else when the factors are refused.
    int32_t (*set_factors)(void* instance, float stretch, float pitch_shift);
    float (*get_stretch_factor)(void* instance);
    float (*get_pitch_shift_factor)(void* instance);
    void (*reset_processing_state)(void* instance);
    void* user_data;
    uint8_t max_channels;
    uint32_t min_sample_rate;
    uint32_t max_sample_rate;

    // For a mixer that isn't offline, where a start must not make a block late. All three may be null.
    /// `create_instance` without any slow work. Null: there is none yet, ask again in the next block.
    void* (*take_instance)(float quality, uint32_t sample_rate, uint8_t channels, void* user_data);
    /// Has another thread do a `process`. Until that is finished the instance may only be deleted.
    void (*start_processing)(void* instance, const float* input, uint32_t input_frames);
    /// What that `process` wrote and returned; negative while it is still at work.
    int32_t (*finish_processing)(void* instance, float* output);
};

/// One bus's rendered audio, interleaved.
struct velmo_audio_buffer
{
    float* samples;
    uint16_t frames;
    uint8_t channels;
};

/// Called on the audio thread, under the mixer lock, once for each bus that carries signal. The buffer and the name
/// are valid during the call only.
using velmo_output_callback = void (*)(velmo_mixer* mixer, const velmo_audio_buffer* buffer, const char* bus_name,
                                       void* user_data);

/// Called on the thread that met the failure. The message is valid during the call only.
using velmo_diagnostics_callback = void (*)(velmo_mixer* mixer, uint32_t code, const char* message, void* user_data);
