// Converts interleaved samples between channel layouts, in place, in a buffer of its own.
//
// Equal counts up to 16 pass unchanged; different counts may be 1 to 8. One thread at a time; the record may be moved.
#pragma once

#include "runtime/velmo_vector.h"
#include "velmo_tables.h"

#include <cstdint>

struct velmo_channel_converter
{
    velmo_vector<float> buffer;
    uint8_t input_channels; ///< 0 while no conversion is prepared.
    uint8_t output_channels;
    uint32_t max_frames;
};

void velmo_channel_converter_initialize(velmo_channel_converter* converter, const velmo_memory_functions* memory);
void velmo_channel_converter_destroy(velmo_channel_converter* converter);

/// Forgets the prepared conversion and keeps the buffer.
void velmo_channel_converter_reset(velmo_channel_converter* converter);

bool velmo_channel_converter_supports(uint8_t input_channels, uint8_t output_channels);

/// The buffer to fill with up to `max_samples` input samples (whole frames); allocates only when it has to grow.
/// Null when the mapping is unsupported, the size is invalid or memory runs out.
[[nodiscard]] float* velmo_channel_converter_prepare_conversion(velmo_channel_converter* converter,
                                                                uint8_t input_channels, uint8_t output_channels,
                                                                uint32_t max_samples);

/// Converts the first `frames` frames of the buffer and returns it; null when as many were not prepared for.
/// Never allocates.
[[nodiscard]] float* velmo_channel_converter_convert(velmo_channel_converter* converter, uint32_t frames);
