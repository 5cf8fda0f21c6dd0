// A MIDI file as the channel events of all its tracks in the order of time, and the mixer's list of such files. A
// record is allocated by itself, keeps its address, and its events never change. The caller holds the mixer lock.
#pragma once

#include "runtime/velmo_uuid.h"
#include "runtime/velmo_vector.h"

#include <array>
#include <cstdint>

/// One for each note or controller.
using velmo_midi_values = std::array<uint8_t, 128>;

inline constexpr uint8_t velmo_midi_no_value = 255;
inline constexpr uint16_t velmo_midi_centre_bend = 8192;
/// A bit of a `channel` that is asked about.
inline constexpr uint8_t velmo_midi_all_channels = 0x80;

struct velmo_midi_event
{
    uint32_t time;   ///< Ticks from the beginning of the file.
    uint8_t channel; ///< 0 to 15.
    uint8_t type;    ///< The high nibble of the status.
    uint8_t data1;   ///< The data bytes have 7 bits.
    uint8_t data2;
};

struct velmo_midi_file
{
    velmo_vector<char> name; ///< As it was asked for, with its terminator.
    velmo_vector<velmo_midi_event> events;
    velmo_uuid uuid;
    uint32_t reference_count; ///< Segments.
    uint16_t ticks_per_quarter_note;
};

/// Loads a file and appends it to the list, without references. Failures go to the diagnostics callback as well.
/// Errors: those of `velmo_whole_file_read`, invalidinput (no MIDI file), unknownformat (its time is counted in
/// frames of film), forbidden (it is too long).
[[nodiscard]] velmo_result velmo_mixer_load_midi_file(velmo_mixer* mixer, const char* name, velmo_midi_file** file);
/// The element destructor of the mixer's `midi_files`.
void velmo_midi_file_destroy(velmo_midi_file** file);

// What the events from `first` up to `end` leave behind. `end` may lie beyond the last.

/// The velocity of each note that still sounds, or the last value of each controller.
velmo_midi_values velmo_midi_file_get_active_notes_or_controllers(const velmo_midi_file* file, uint8_t channel,
                                                                  uint32_t first, uint32_t end, bool controllers);
uint16_t velmo_midi_file_get_current_pitch_bend(const velmo_midi_file* file, uint8_t channel, uint32_t first,
                                                uint32_t end);

/// The 1-based position in `midi_files`, or 0.
uint32_t velmo_mixer_find_midi_file(const velmo_mixer* mixer, const char* path);
/// The same, after loading the file if need be; counts one reference. Both outputs may be null.
[[nodiscard]] uint32_t velmo_mixer_find_or_add_midi_file(velmo_mixer* mixer, const char* path, velmo_result* error,
                                                         bool* added);
uint32_t velmo_mixer_get_midi_file_count(const velmo_mixer* mixer);
const char* velmo_mixer_get_midi_file_name(const velmo_mixer* mixer, uint32_t index);
/// Errors: running.
velmo_result velmo_mixer_remove_unreferenced_midi_files(velmo_mixer* mixer);
