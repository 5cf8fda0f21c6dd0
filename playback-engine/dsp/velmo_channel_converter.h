// Converts interleaved samples to another number of channels, for example from stereo to mono. The converter has its
// own buffer, and converts the samples there.
//
// It supports 1 to 8 channels. If the number of channels stays the same, up to 16 channels are possible, and the
// samples don't change. Not thread-safe. The structure may be moved in memory.
#pragma once

#include "runtime/velmo_vector.h"
#include "velmo_tables.h"

#include <cstdint>

struct velmo_channel_converter
{
    velmo_vector<float> buffer;
    uint8_t input_channels; ///< 0 if no conversion is prepared.
    uint8_t output_channels;
    uint32_t max_frames;
};

void velmo_channel_converter_initialize(velmo_channel_converter* converter, const velmo_memory_functions* memory);
void velmo_channel_converter_destroy(velmo_channel_converter* converter);

/// Forgets the prepared conversion, but keeps the memory of the buffer.
void velmo_channel_converter_reset(velmo_channel_converter* converter);

bool velmo_channel_converter_supports(uint8_t input_channels, uint8_t output_channels);

/// Returns a buffer for up to `max_samples` input samples, which the caller has to fill. Only allocates memory if the
/// buffer has to grow. Returns null if the conversion isn't supported, if the size is invalid, or if memory runs out.
[[nodiscard]] float* velmo_channel_converter_prepare_conversion(velmo_channel_converter* converter,
                                                                uint8_t input_channels, uint8_t output_channels,
                                                                uint32_t max_samples);

/// Converts the first `frames` frames of the buffer, and returns the buffer. Returns null if the conversion was
/// prepared for fewer frames. Never allocates memory.
[[nodiscard]] float* velmo_channel_converter_convert(velmo_channel_converter* converter, uint32_t frames);
