// Structures that the engine exchanges with the program that uses it. Some are tables of functions, for example for
// reading files. The engine copies each table that it receives.
#pragma once

#include "velmo_result.h"

#include <cstddef>
#include <cstdint>

struct velmo_mixer;

/// The size of a buffer for the name of a bus, generator, theme, preset or effect. A name has 1 to 31 characters and a
/// terminator.
inline constexpr size_t velmo_name_capacity = 32;
/// The size of a buffer for the full name of a bus, such as "theme/track".
inline constexpr size_t velmo_bus_name_capacity = 64;
inline constexpr size_t velmo_decoder_name_capacity = 16;
inline constexpr uint8_t velmo_max_effect_inputs = 8;

/// The functions that the engine uses to allocate memory. Each instance of a reader, decoder or effect is freed with
/// the same functions that it was created with.
struct velmo_memory_functions
{
    /// The memory must be aligned for any type. Returns null if memory runs out.
    void* (*malloc)(uint64_t size, void* user_data);
    void (*free)(void* pointer, void* user_data);
    /// `pointer` is never null. On failure, returns null and doesn't change the block.
    void* (*realloc)(void* pointer, uint64_t size, void* user_data);
    void* user_data;
};

/// The function `read` of a data reader returns one of these values if it can't read. `velmo_read_would_block` means
/// that the function would have to wait for the data, but that `blocking_allowed` is 0.
inline constexpr int64_t velmo_read_would_block = -1;
inline constexpr int64_t velmo_read_error = -2;

/// The functions that the engine uses to read files. They are also called on worker threads.
struct velmo_data_reader_functions
{
    void* (*create_instance)(const velmo_memory_functions* memory, void* user_data);
    bool (*open)(void* instance, const char* path);
    /// After this, the instance can be used to open another file.
    void (*close)(void* instance);
    /// Returns the number of bytes that were read. This is only less than `size` at the end of the file. Can also
    /// return `velmo_read_would_block` or `velmo_read_error`.
    int64_t (*read)(void* instance, void* buffer, int64_t size, uint8_t blocking_allowed);
    /// Returns false if the position is after the end of the file.
    bool (*seek)(void* instance, uint64_t position);
    uint64_t (*get_size)(void* instance);
    uint64_t (*get_position)(void* instance);
    /// If the file is still open, this closes it.
    void (*free_instance)(void* instance, const velmo_memory_functions* memory);
    void* user_data;
};

/// Converts an audio file to interleaved samples. The functions are also called on worker threads.
struct velmo_decoder
{
    char name[velmo_decoder_name_capacity];
    void* (*create_instance)(const velmo_memory_functions* memory, void* user_data);
    /// If this fails with velmo_error_unknownformat or velmo_error_invalidformat, the engine tries the next decoder. If
    /// it fails with velmo_error_reading, velmo_error_outofmemory or velmo_error_unsupportedchannelmapping, the engine
    /// gives up.
    velmo_result (*open)(void* instance, const velmo_data_reader_functions* reader, void* reader_instance);
    void (*close)(void* instance);
    /// Decodes up to `*frames` frames. Afterwards, `*frames` is the number of decoded frames. It is only lower at the
    /// end of the file.
    velmo_result (*read)(void* instance, float* samples, uint32_t* frames);
    velmo_result (*seek)(void* instance, uint32_t frame);
    uint32_t (*get_position)(void* instance);
    uint32_t (*get_length)(void* instance);
    uint32_t (*get_sample_rate)(void* instance);
    uint8_t (*get_channels)(void* instance);
    /// The engine never calls `close`, so this also has to free everything that `open` has allocated.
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

/// Describes an effect. The functions with a parameter `out` write a text to this buffer, which has room for
/// `velmo_name_capacity` bytes.
struct velmo_effect_info
{
    char name[velmo_name_capacity];
    uint32_t version;
    bool (*versions_compatible)(uint32_t version, void* user_data);
    /// If this is 0, the next six functions may be null.
    uint8_t parameter_count;
    void (*get_parameter_descriptive_name)(uint8_t index, char* out);
    void (*get_parameter_value_unit_label)(uint8_t index, char* out);
    velmo_parameter_type (*get_parameter_type)(uint8_t index);
    void (*get_double_parameter_range)(uint8_t index, double* minimum, double* maximum);
    void (*get_int32_parameter_range)(uint8_t index, int32_t* minimum, int32_t* maximum);
    void (*get_int32_option_parameter_descriptive_name)(uint8_t index, int32_t option, char* out);
    /// From 1 to `velmo_max_effect_inputs`.
    uint8_t input_count;
    void (*get_input_descriptive_name)(uint8_t input, char* out);
    bool (*supports_sample_rate)(uint32_t rate, void* user_data);
    bool (*supports_channels)(uint8_t channels, void* user_data);
    void* user_data;
};

/// An effect for the slots of a bus. Its functions are only called while the mixer lock is held.
struct velmo_custom_effect
{
    velmo_effect_info info;
    void* (*create_instance)(uint32_t version, uint32_t sample_rate, uint8_t channels,
                             const velmo_memory_functions* memory, void* instance_user_data);
    bool (*get_parameter)(void* instance, uint8_t index, velmo_effect_parameter* out, void* instance_user_data);
    bool (*set_parameter)(void* instance, uint8_t index, velmo_effect_parameter value, void* instance_user_data);
    /// Called on the audio thread. There are always `velmo_max_effect_inputs` inputs. `output` may be the same buffer
    /// as one of them.
    void (*process)(void* instance, const float* const* inputs, uint16_t frames, float* output,
                    void* instance_user_data);
    /// Returns true if silent inputs would result in a silent output. In this case, the engine needn't call `process`.
    /// This function is optional, so the pointer may be null.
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

/// Changes the tempo and the pitch of samples for the SFZ player. The functions are only called while the mixer lock is
/// held.
struct velmo_time_stretcher
{
    void* (*create_instance)(float quality, uint32_t sample_rate, uint8_t channels,
                             const velmo_memory_functions* memory, void* user_data);
    void (*delete_instance)(void* instance, const velmo_memory_functions* memory);
    /// Returns how many frames of the next output are already calculated. New factors don't affect these frames. This
    /// function is optional, so the pointer may be null.
    uint32_t (*get_latency_frames)(void* instance);
    uint32_t (*get_required_input_frames)(void* instance, uint32_t output_frames);
    /// Processes the input, and returns the number of frames that were written to `output`. At the end of a sample,
    /// returns 0 when there is no more output.
    int32_t (*process)(void* instance, const float* input, uint32_t input_frames, float* output);
    /// Returns 0 on success, and another value if the factors aren't supported.
    int32_t (*set_factors)(void* instance, float stretch, float pitch_shift);
    float (*get_stretch_factor)(void* instance);
    float (*get_pitch_shift_factor)(void* instance);
    void (*reset_processing_state)(void* instance);
    void* user_data;
    uint8_t max_channels;
    uint32_t min_sample_rate;
    uint32_t max_sample_rate;

    // These three functions are for live playing. They let another thread do the slow work, so that a new note doesn't
    // delay the audio thread. They are optional. If one of the pointers is null, the engine uses none of these
    // functions.
    /// Does the same as `create_instance`, but only if this is possible without any slow work. Otherwise, returns null,
    /// and the engine tries again in the next block.
    void* (*take_instance)(float quality, uint32_t sample_rate, uint8_t channels, void* user_data);
    /// Lets another thread call `process`. Until `finish_processing` has returned the output, the engine calls no other
    /// function for this instance, except `delete_instance`.
    void (*start_processing)(void* instance, const float* input, uint32_t input_frames);
    /// Copies the output of the `process` call that `start_processing` has started. Returns the result of `process`, or
    /// a negative value if `process` hasn't finished yet.
    int32_t (*finish_processing)(void* instance, float* output);
};

/// The rendered audio of one bus. The samples are interleaved.
struct velmo_audio_buffer
{
    float* samples;
    uint16_t frames;
    uint8_t channels;
};

/// Called on the audio thread for each bus that isn't silent. The mixer lock is held. The buffer and the name are only
/// valid during the call.
using velmo_output_callback = void (*)(velmo_mixer* mixer, const velmo_audio_buffer* buffer, const char* bus_name,
                                       void* user_data);

/// Called on the thread on which the error has occurred. The message is only valid during the call.
using velmo_diagnostics_callback = void (*)(velmo_mixer* mixer, uint32_t code, const char* message, void* user_data);
