// Callbacks from the mixer to other parts of the engine, such as the SFZ player. These parts refer to buses, effects
// and audio files by index. So they have to correct their indices when one of these elements is removed. The table of
// callbacks is defined in playback/, so that the mixer doesn't depend on these parts. When a callback is called, the
// mixer lock is held.
#pragma once

#include <cstdint>

struct velmo_mixer;

struct velmo_mixer_hooks
{
    /// Called before a bus is removed. After the removal, the indices of all later buses are lower by 1.
    void (*on_bus_removal)(velmo_mixer* mixer, uint32_t bus_index);
    /// Called before the effect or the send in a slot is removed.
    void (*on_slot_clearing)(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot);
    /// Called before audio files are removed from the list. To get the index that a remaining file will have
    /// afterwards, call velmo_mixer_get_audio_file_index_after_removal().
    void (*on_audio_file_removal)(velmo_mixer* mixer);

    /// Writes the name of the bus that belongs to a track: "theme/track". `name` must have room for
    /// `velmo_bus_name_capacity` bytes.
    void (*get_track_bus_name)(const velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index, char* name);
    /// Finds the bus that has the name "theme/track". Returns its position in the list of buses, counted from 1, or 0
    /// if there is no such bus.
    uint32_t (*find_track_bus)(velmo_mixer* mixer, const char* name);
};
