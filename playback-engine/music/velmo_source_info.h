// Lists the sources that exist, and the sources that are playing. A source is one variation of one level of a track.
// The caller must hold the mixer lock. velmo_music.h lists the errors.
#pragma once

#include "velmo_music.h"

#include <cstdint>

uint32_t velmo_mixer_get_source_count(velmo_mixer* mixer, const velmo_source_filter* filter);
[[nodiscard]] velmo_result velmo_mixer_get_source_info(velmo_mixer* mixer, const velmo_source_filter* filter,
                                                       uint32_t index, velmo_source_info* info);
uint32_t velmo_mixer_get_active_source_count(velmo_mixer* mixer);
[[nodiscard]] velmo_result velmo_mixer_get_active_source_info(velmo_mixer* mixer, uint32_t index,
                                                              velmo_active_source_info* info);
