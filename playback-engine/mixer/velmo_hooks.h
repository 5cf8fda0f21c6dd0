// What the mixer's lists ask and tell those that refer to their elements by position. The mixer knows none of them: the
// table comes from playback/. The caller holds the mixer lock.
#pragma once

#include <cstdint>

struct velmo_mixer;

struct velmo_mixer_hooks
{
    /// A bus (0-based) is about to go, and later ones are renumbered.
    void (*on_bus_removal)(velmo_mixer* mixer, uint32_t bus_index);
    /// A slot's effect or send is about to go.
    void (*on_slot_clearing)(velmo_mixer* mixer, uint32_t bus_index, uint8_t slot);
    /// Audio files are about to be erased, and the others have got their new numbers.
    void (*on_audio_file_removal)(velmo_mixer* mixer);

    /// The name of a track's bus, "theme/track". `name` has room for `velmo_bus_name_capacity` bytes.
    void (*get_track_bus_name)(const velmo_mixer* mixer, uint32_t theme_index, uint32_t track_index, char* name);
    /// The 1-based position of the bus with such a name, or 0.
    uint32_t (*find_track_bus)(velmo_mixer* mixer, const char* name);
};
