#include "streaming/velmo_registries.h"

#include "mixer/velmo_mixer.h"
#include "streaming/velmo_audio_file_table.h"

#include <cstring>

namespace
{

const char* name_of(const velmo_decoder& decoder)
{
    return decoder.name;
}

const char* name_of(const velmo_custom_effect& effect)
{
    return effect.info.name;
}

bool name_fits(const char* name, size_t capacity)
{
    return name && name[0] != '\0' && strnlen(name, capacity) < capacity;
}

template <typename Table>
const Table* find(const velmo_vector<Table>& registry, const char* name)
{
    for (const Table& table : registry)
        if (std::strcmp(name_of(table), name) == 0)
            return &table;
    return nullptr;
}

template <typename T>
velmo_result hand_out(const T& value, T* output)
{
    if (output)
        *output = value;
    return velmo_success;
}

bool is_complete(const velmo_decoder& decoder)
{
    return name_fits(decoder.name, sizeof decoder.name) && decoder.create_instance && decoder.open && decoder.close &&
           decoder.read && decoder.seek && decoder.get_position && decoder.get_length && decoder.get_sample_rate &&
           decoder.get_channels && decoder.free_instance;
}

bool has_parameter_functions(const velmo_custom_effect& effect)
{
    const velmo_effect_info& info = effect.info;
    return info.get_parameter_descriptive_name && info.get_parameter_value_unit_label && info.get_parameter_type &&
           info.get_double_parameter_range && info.get_int32_parameter_range &&
           info.get_int32_option_parameter_descriptive_name && effect.get_parameter && effect.set_parameter;
}

bool is_complete(const velmo_custom_effect& effect)
{
    const velmo_effect_info& info = effect.info;
    return name_fits(info.name, sizeof info.name) && info.versions_compatible &&
           (info.parameter_count == 0 || has_parameter_functions(effect)) && info.input_count >= 1 &&
           info.input_count <= velmo_max_effect_inputs && info.get_input_descriptive_name &&
           info.supports_sample_rate && info.supports_channels && effect.create_instance && effect.process &&
           effect.get_latency && effect.reset_processing_state && effect.free_instance;
}

} // namespace

velmo_result velmo_mixer_register_custom_decoder(velmo_mixer* mixer, const velmo_decoder* decoder)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    if (!decoder)
        return velmo_error_invalidinput;
    // While there are audio files, the list of decoders must not change, because other threads read it without a lock.
    if (velmo_mixer_has_audio_files(mixer))
        return velmo_error_forbidden;
    if (!is_complete(*decoder))
        return velmo_error_invalidinput;
    if (find(mixer->decoders, decoder->name))
        return velmo_error_duplicate;
    return velmo_vector_push_back(&mixer->decoders, decoder) ? velmo_success : velmo_error_outofmemory;
}

uint32_t velmo_mixer_get_decoder_count(const velmo_mixer* mixer)
{
    return mixer->decoders.size;
}

velmo_result velmo_mixer_get_decoder(const velmo_mixer* mixer, uint32_t index, velmo_decoder* decoder)
{
    return index < mixer->decoders.size ? hand_out(mixer->decoders[index], decoder) : velmo_error_invalidinput;
}

velmo_result velmo_mixer_get_decoder_by_name(const velmo_mixer* mixer, const char* name, velmo_decoder* decoder)
{
    if (!name_fits(name, velmo_decoder_name_capacity))
        return velmo_error_invalidinput;
    const velmo_decoder* found = find(mixer->decoders, name);
    return found ? hand_out(*found, decoder) : velmo_error_decodernotfound;
}

velmo_result velmo_mixer_register_custom_effect(velmo_mixer* mixer, const velmo_custom_effect* effect)
{
    if (velmo_mixer_is_running(mixer))
        return velmo_error_running;
    if (!effect || !is_complete(*effect))
        return velmo_error_invalidinput;

    const velmo_effect_info& info = effect->info;
    if (find(mixer->effects, info.name))
        return velmo_error_duplicate;
    if (!info.supports_sample_rate(44100, info.user_data) || !info.supports_sample_rate(48000, info.user_data))
        return velmo_error_mustsupportsamplerate;
    if (!info.supports_channels(1, info.user_data) || !info.supports_channels(2, info.user_data))
        return velmo_error_mustsupportchannelmapping;
    return velmo_vector_push_back(&mixer->effects, effect) ? velmo_success : velmo_error_outofmemory;
}

uint32_t velmo_mixer_get_effect_count(const velmo_mixer* mixer)
{
    return mixer->effects.size;
}

velmo_result velmo_mixer_get_effect_info(const velmo_mixer* mixer, uint32_t index, velmo_effect_info* info)
{
    return index < mixer->effects.size ? hand_out(mixer->effects[index].info, info) : velmo_error_invalidinput;
}

velmo_result velmo_mixer_get_effect_info_by_name(const velmo_mixer* mixer, const char* name, velmo_effect_info* info)
{
    if (!name_fits(name, velmo_name_capacity))
        return velmo_error_invalidinput;
    const velmo_custom_effect* found = find(mixer->effects, name);
    return found ? hand_out(found->info, info) : velmo_error_effectnotfound;
}
