// The decoders and effects of a mixer, in the order in which they were registered. Each decoder and each effect is a
// structure with pointers to its functions. The mixer stores copies of these structures. Output parameters may be null.
//
// The caller of these functions must hold the mixer lock.
#pragma once

#include "velmo_result.h"
#include "velmo_tables.h"

[[nodiscard]] velmo_result velmo_mixer_register_custom_decoder(velmo_mixer* mixer, const velmo_decoder* decoder);
uint32_t velmo_mixer_get_decoder_count(const velmo_mixer* mixer);
[[nodiscard]] velmo_result velmo_mixer_get_decoder(const velmo_mixer* mixer, uint32_t index, velmo_decoder* decoder);
[[nodiscard]] velmo_result velmo_mixer_get_decoder_by_name(const velmo_mixer* mixer, const char* name,
                                                           velmo_decoder* decoder);

[[nodiscard]] velmo_result velmo_mixer_register_custom_effect(velmo_mixer* mixer, const velmo_custom_effect* effect);
uint32_t velmo_mixer_get_effect_count(const velmo_mixer* mixer);
[[nodiscard]] velmo_result velmo_mixer_get_effect_info(const velmo_mixer* mixer, uint32_t index,
                                                       velmo_effect_info* info);
[[nodiscard]] velmo_result velmo_mixer_get_effect_info_by_name(const velmo_mixer* mixer, const char* name,
                                                               velmo_effect_info* info);
