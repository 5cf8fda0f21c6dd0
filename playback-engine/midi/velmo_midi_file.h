// Loads MIDI files, and manages the mixer's list of them. A `velmo_midi_file` contains the channel events of all
// tracks, sorted by time. Once the file is loaded, its events don't change any more, and the structure isn't moved in
// memory. The caller of these functions holds the mixer lock.
#pragma once

#include "runtime/velmo_uuid.h"
#include "runtime/velmo_vector.h"

#include <array>
#include <cstdint>

/// One value for each note or each controller.
using velmo_midi_values = std::array<uint8_t, 128>;

inline constexpr uint8_t velmo_midi_no_value = 255;
inline constexpr uint16_t velmo_midi_centre_bend = 8192;
/// If this bit is set in a `channel` argument, the events of all channels are used.
inline constexpr uint8_t velmo_midi_all_channels = 0x80;

struct velmo_midi_event
{
    uint32_t time;   ///< In ticks from the beginning of the file.
    uint8_t channel; ///< From 0 to 15.
    uint8_t type;    ///< The upper four bits of the status byte.
    uint8_t data1;   ///< From 0 to 127, like `data2`.
    uint8_t data2;
};

struct velmo_midi_file
{
    velmo_vector<char> name; ///< The path that was used to load the file, including the terminator.
    velmo_vector<velmo_midi_event> events;
    velmo_uuid uuid;
    uint32_t reference_count; ///< The number of segments that use the file.
    uint16_t ticks_per_quarter_note;
};

/// Loads a file and adds it to the mixer's list of MIDI files. The reference count of the file is still 0. Errors are
/// also reported to the diagnostics callback.
///
/// Errors: those of `velmo_whole_file_read`, velmo_error_invalidinput (the file isn't a MIDI file),
/// velmo_error_unknownformat (the times are in SMPTE frames instead of ticks), velmo_error_forbidden (the file is too
/// long).
[[nodiscard]] velmo_result velmo_mixer_load_midi_file(velmo_mixer* mixer, const char* name, velmo_midi_file** file);
/// Frees a MIDI file. The vector `midi_files` of the mixer calls this for each file that is removed from it.
void velmo_midi_file_destroy(velmo_midi_file** file);

// These functions return the state after the events from index `first` to `end - 1`. `end` may be greater than the
// number of events.

/// Returns the velocities of the notes that are still on. If `controllers` is true, returns the last values of the
/// controllers instead.
velmo_midi_values velmo_midi_file_get_active_notes_or_controllers(const velmo_midi_file* file, uint8_t channel,
                                                                  uint32_t first, uint32_t end, bool controllers);
uint16_t velmo_midi_file_get_current_pitch_bend(const velmo_midi_file* file, uint8_t channel, uint32_t first,
                                                uint32_t end);

/// Returns the position of the file in `midi_files`, counted from 1, or 0 if it isn't there.
uint32_t velmo_mixer_find_midi_file(const velmo_mixer* mixer, const char* path);
/// Like `velmo_mixer_find_midi_file`, but loads the file if necessary. Also increases its reference count. `error` and
/// `added` may be null.
[[nodiscard]] uint32_t velmo_mixer_find_or_add_midi_file(velmo_mixer* mixer, const char* path, velmo_result* error,
                                                         bool* added);
uint32_t velmo_mixer_get_midi_file_count(const velmo_mixer* mixer);
const char* velmo_mixer_get_midi_file_name(const velmo_mixer* mixer, uint32_t index);
/// Removes all files whose reference count is 0. Returns velmo_error_running if the mixer is running.
velmo_result velmo_mixer_remove_unreferenced_midi_files(velmo_mixer* mixer);
