// Small pure functions for times, levels, rings, names, searches and MIDI values. All are fit for the audio thread.
#pragma once

#include <cstdint>

/// For an output that may be null.
template <typename T>
void velmo_store_if_wanted(T* output, const T& value)
{
    if (output)
        *output = value;
}

bool velmo_is_power_of_two(int32_t number);

/// 1 to 31 bytes and no '/'.
bool velmo_is_valid_name(const char* name);

double velmo_get_frames_per_beat(int denominator, double beats_per_minute, double sample_rate);
double velmo_milliseconds_to_frames(double milliseconds, double sample_rate);
double velmo_frames_to_milliseconds(uint32_t frames, double sample_rate);

double velmo_decibels_to_linear(double decibels);
float velmo_millibel_to_linear(int32_t millibels);

/// Splits an amount into whole chunks and a remainder. Both outputs may be null.
void velmo_get_necessary_reading(uint32_t amount, uint32_t chunk_size, uint32_t* chunk_count, uint32_t* remainder);

/// Splits `count` items of a ring into those before its end and those that wrap. Both outputs may be null.
void velmo_get_chunks_to_read(uint32_t position, uint32_t count, uint32_t ring_size, uint32_t* first_part,
                              uint32_t* second_part);
uint32_t velmo_advance_cursor(uint32_t position, uint32_t count, uint32_t ring_size);
uint32_t velmo_rewind_cursor(uint32_t position, uint32_t count, uint32_t ring_size);

/// Negative, zero or positive as the first is below, equal to or above the second.
using velmo_comparison = int (*)(const void* first, const void* second);

/// The index of the first element that is not below the key; calls `compare(element, key)`.
uint32_t velmo_lower_bound(const void* key, const void* base, uint32_t count, uint32_t element_size,
                           velmo_comparison compare);

/// The index of the first element that is above the key; calls `compare(key, element)`.
uint32_t velmo_upper_bound(const void* key, const void* base, uint32_t count, uint32_t element_size,
                           velmo_comparison compare);

uint8_t velmo_get_default_midi_controller_value(uint8_t controller);

/// 0 to 16383; 8192 is the centre.
uint16_t velmo_midi_convert_bytes_to_pitch_wheel(uint8_t msb, uint8_t lsb);
void velmo_midi_convert_pitch_wheel_to_bytes(uint16_t value, uint8_t* msb, uint8_t* lsb);

/// In place. Width 0 is mono, 1 changes nothing, more widens the image at the same level.
void velmo_change_stereo_width(float* samples, uint8_t channels, uint8_t left, uint8_t right, uint32_t frames,
                               double width);
