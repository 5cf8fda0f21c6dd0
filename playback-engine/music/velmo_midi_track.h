// Settings of a MIDI track: the generator, the channel and the port that it sends to. The caller must hold the mixer
// lock. velmo_music.h lists the errors.
#pragma once

#include "velmo_tables.h"

#include <cstdint>

inline constexpr uint8_t velmo_last_midi_channel = 16;

[[nodiscard]] velmo_result velmo_mixer_set_midi_track_output_generator(velmo_mixer* mixer, const char* theme,
                                                                       const char* track, const char* generator);
[[nodiscard]] velmo_result velmo_mixer_get_midi_track_output_generator(velmo_mixer* mixer, const char* theme,
                                                                       const char* track, char* generator);
[[nodiscard]] velmo_result velmo_mixer_set_midi_track_output_channel(velmo_mixer* mixer, const char* theme,
                                                                     const char* track, uint8_t channel);
[[nodiscard]] velmo_result velmo_mixer_get_midi_track_output_channel(velmo_mixer* mixer, const char* theme,
                                                                     const char* track, uint8_t* channel);
[[nodiscard]] velmo_result velmo_mixer_set_midi_track_output_port(velmo_mixer* mixer, const char* theme,
                                                                  const char* track, uint16_t port);
[[nodiscard]] velmo_result velmo_mixer_get_midi_track_output_port(velmo_mixer* mixer, const char* theme,
                                                                  const char* track, uint16_t* port);

/// Call this when the generator with this index is removed. The tracks that send to it have no output afterwards.
void velmo_mixer_midi_track_hook_generator_removal(velmo_mixer* mixer, uint32_t generator_index);
