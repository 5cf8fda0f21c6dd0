#include "dsp/velmo_channel_converter.h"

#include "velmo.h"

#include <SDL_audio.h>

#include <algorithm>
#include <climits>
#include <mutex>

namespace
{

constexpr uint8_t max_convertible_channels = 8;

bool build_conversion(SDL_AudioCVT* conversion, uint8_t input_channels, uint8_t output_channels)
{
    // The input and the output have the same sample rate, so its value doesn't matter.
    constexpr int rate = 48000;
    return SDL_BuildAudioCVT(conversion, AUDIO_F32SYS, input_channels, rate, AUDIO_F32SYS, output_channels, rate) >= 0;
}

/// When SDL prepares its first conversion, it chooses functions that suit the processor. This isn't thread-safe, so it
/// is done once in advance.
void warm_up_sdl()
{
    static std::once_flag warm;
    SDL_AudioCVT conversion;
    std::call_once(warm, build_conversion, &conversion, uint8_t{1}, uint8_t{2});
}

} // namespace

void velmo_channel_converter_initialize(velmo_channel_converter* converter, const velmo_memory_functions* memory)
{
    warm_up_sdl();
    velmo_vector_initialize(&converter->buffer, memory);
    velmo_channel_converter_reset(converter);
}

void velmo_channel_converter_destroy(velmo_channel_converter* converter)
{
    velmo_vector_destroy(&converter->buffer);
    velmo_channel_converter_reset(converter);
}

void velmo_channel_converter_reset(velmo_channel_converter* converter)
{
    *converter = {.buffer = converter->buffer};
}

bool velmo_channel_converter_supports(uint8_t input_channels, uint8_t output_channels)
{
    const uint8_t limit = input_channels == output_channels ? velmo_max_channels : max_convertible_channels;
    return std::min(input_channels, output_channels) >= 1 && std::max(input_channels, output_channels) <= limit;
}

float* velmo_channel_converter_prepare_conversion(velmo_channel_converter* converter, uint8_t input_channels,
                                                  uint8_t output_channels, uint32_t max_samples)
{
    if (!velmo_channel_converter_supports(input_channels, output_channels) || max_samples == 0 ||
        max_samples % input_channels != 0)
        return nullptr;

    // SDL converts the samples in place, and may need more room than the input takes: up to `len_mult` times as much.
    SDL_AudioCVT conversion{.len_mult = 1};
    if (input_channels != output_channels && !build_conversion(&conversion, input_channels, output_channels))
        return nullptr;
    const uint64_t room = uint64_t{max_samples} * conversion.len_mult;
    if (room > INT_MAX / sizeof(float) || !velmo_vector_reserve(&converter->buffer, room))
        return nullptr;

    converter->input_channels = input_channels;
    converter->output_channels = output_channels;
    converter->max_frames = max_samples / input_channels;
    return converter->buffer.data;
}

float* velmo_channel_converter_convert(velmo_channel_converter* converter, uint32_t frames)
{
    if (converter->input_channels == 0 || frames > converter->max_frames)
        return nullptr;
    if (converter->input_channels == converter->output_channels || frames == 0)
        return converter->buffer.data;

    SDL_AudioCVT conversion;
    if (!build_conversion(&conversion, converter->input_channels, converter->output_channels))
        return nullptr;
    conversion.buf = reinterpret_cast<Uint8*>(converter->buffer.data);
    conversion.len = static_cast<int>(frames * converter->input_channels * sizeof(float));
    return SDL_ConvertAudio(&conversion) == 0 ? converter->buffer.data : nullptr;
}
