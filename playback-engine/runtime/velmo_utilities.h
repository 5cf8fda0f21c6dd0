// Small functions for times, levels, ring buffers, names, searches and MIDI values. They can be called on the audio
// thread.
#pragma once

#include <cstdint>

template <typename T>
void velmo_store_if_not_null(T* output, const T& value)
{
    if (output)
        *output = value;
}

bool velmo_is_power_of_two(int32_t number);

/// Returns true if the name has 1 to 31 bytes and doesn't contain '/'.
bool velmo_is_valid_name(const char* name);

double velmo_get_frames_per_beat(int denominator, double beats_per_minute, double sample_rate);
double velmo_milliseconds_to_frames(double milliseconds, double sample_rate);
double velmo_frames_to_milliseconds(uint32_t frames, double sample_rate);

double velmo_decibels_to_linear(double decibels);
float velmo_millibel_to_linear(int32_t millibels);

/// Calculates how many whole chunks fit into `amount`, and how much remains. Both outputs may be null.
void velmo_get_necessary_reading(uint32_t amount, uint32_t chunk_size, uint32_t* chunk_count, uint32_t* remainder);

/// Divides `count` elements of a ring buffer into two parts: the elements from `position` to the end of the buffer, and
/// those that continue at the beginning. Both outputs may be null.
void velmo_get_chunks_to_read(uint32_t position, uint32_t count, uint32_t ring_size, uint32_t* first_part,
                              uint32_t* second_part);
uint32_t velmo_advance_cursor(uint32_t position, uint32_t count, uint32_t ring_size);
uint32_t velmo_rewind_cursor(uint32_t position, uint32_t count, uint32_t ring_size);

/// Returns a negative number if `first` is less than `second`, 0 if both are equal, and a positive number otherwise.
using velmo_comparison = int (*)(const void* first, const void* second);

/// Returns the index of the first element that isn't less than the key, or `count` if there is none. Calls
/// `compare(element, key)`.
uint32_t velmo_lower_bound(const void* key, const void* base, uint32_t count, uint32_t element_size,
                           velmo_comparison compare);

/// Returns the index of the first element that is greater than the key, or `count` if there is none. Calls
/// `compare(key, element)`.
uint32_t velmo_upper_bound(const void* key, const void* base, uint32_t count, uint32_t element_size,
                           velmo_comparison compare);

uint8_t velmo_get_default_midi_controller_value(uint8_t controller);

/// The pitch wheel has a value from 0 to 16383. Its centre is 8192.
uint16_t velmo_midi_convert_bytes_to_pitch_wheel(uint8_t msb, uint8_t lsb);
void velmo_midi_convert_pitch_wheel_to_bytes(uint16_t value, uint8_t* msb, uint8_t* lsb);

/// Changes the stereo width in place. With width 0, the result is mono. Width 1 changes nothing. Greater values make
/// the sound wider, without making it louder.
void velmo_change_stereo_width(float* samples, uint8_t channels, uint8_t left, uint8_t right, uint32_t frames,
                               double width);
