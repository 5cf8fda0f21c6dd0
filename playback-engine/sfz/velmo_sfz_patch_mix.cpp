#include "sfz/velmo_sfz_patch_mix.h"

#include "mixer/velmo_mixer.h"
#include "runtime/velmo_utilities.h"
#include "sfz/velmo_sfz_player_record.h"
#include "sfz/velmo_sfz_voice_list.h"
#include "sfz/velmo_sfz_workspace.h"

namespace
{

velmo_sfz_stereo_gain get_gain(const velmo_sfz_patch& patch)
{
    const velmo_sfz_patch_settings& settings = patch.settings;
    if (settings.state & velmo_sfz_patch_muted)
        return {0, 0};

    const auto& controllers = patch.runtime.controllers.values;
    double decibels = settings.volume;
    if (settings.dynamics_expansion_controller >= 0)
        decibels += settings.dynamics_expansion * (127 - controllers[settings.dynamics_expansion_controller]) / 127;
    const auto gain = static_cast<float>(velmo_decibels_to_linear(decibels));

    const velmo_sfz_stereo_gain pan = velmo_sfz_balance(settings.pan);
    const velmo_sfz_stereo_gain knob = velmo_sfz_balance((controllers[velmo_midi_pan_controller] - 64) * 100.0 / 63);
    return {gain * pan[0] * knob[0], gain * pan[1] * knob[1]};
}

/// Returns the buffer to which the audio of the patch is added. This is the buffer of the patch's destination bus, or
/// the player's own buffer if the patch has no destination bus. Returns null if the mixer has no free buffer.
velmo_buffer* get_destination(const velmo_sfz_patch& patch)
{
    if (patch.settings.destination_bus != 0)
        return velmo_mixer_get_bus_buffer(patch.mixer, patch.settings.destination_bus - 1);

    velmo_buffer*& buffer = patch.player->own_buffer;
    if (!buffer && (buffer = velmo_mixer_get_buffer(patch.mixer)))
        velmo_buffer_silence(buffer);
    return buffer;
}

/// Called before `voice` is rendered. Loads data for the next three voices into the processor's cache.
///
/// A voice contains the address of an entry in the list of its file's pages, and this entry contains the address of the
/// frames. An address can only be used after the data that contains it has been loaded. So one call loads the frames
/// for the next voice, the entry for the second voice, and the third voice itself.
void prefetch_next_voices(const velmo_sfz_voice* voice, uint32_t frames)
{
    const velmo_sfz_voice* next = voice->next;
    if (!next)
        return;
    velmo_sfz_playhead_prefetch_frames(next->playhead, frames);
    if (!(next = next->next))
        return;
    velmo_audio_stream_prefetch_entry(&next->playhead.stream);
    if (!(next = next->next))
        return;
    // The members from `amplitude` on aren't needed in every block, so don't load them.
    const char* end = reinterpret_cast<const char*>(&next->amplitude);
    for (auto* line = reinterpret_cast<const char*>(next); line < end; line += velmo_cache_line_size)
        __builtin_prefetch(line);
}

void sum_voices(velmo_sfz_patch* patch, float* mix, uint32_t frames)
{
    velmo_sfz_patch_state& state = patch->runtime;
    std::fill_n(mix, 2 * frames, 0.0f);
    velmo_sfz_voice* previous = nullptr;
    while (velmo_sfz_voice* voice = previous ? previous->next : state.first_voice)
    {
        prefetch_next_voices(voice, frames);
        if (velmo_sfz_voice_render(voice, *patch, state.rendered_until, mix, frames))
            previous = voice;
        else
            velmo_sfz_patch_close_voice(patch, previous);
    }

    // Damaged audio files can contain infinite or invalid numbers. If such a number reached the effects of a bus, they
    // would stay silent for ever. So play silence instead.
    constexpr float absurd_level = 1e12f;
    if (!(velmo_sfz_peak(mix, 2 * frames) < absurd_level))
        std::fill_n(mix, 2 * frames, 0.0f);
}

void mix_chunk(velmo_sfz_patch* patch, uint32_t frames)
{
    velmo_sfz_patch_output* output = &patch->runtime.output;
    const int64_t now = patch->runtime.rendered_until;
    const double sample_rate = patch->mixer->sample_rate;
    float* mix = patch->player->workspace->patch_mix;

    sum_voices(patch, mix, frames);
    if (!velmo_sfz_patch_output_apply(output, mix, frames, now, sample_rate))
        return;

    const uint8_t channels = patch->mixer->channels;
    if (velmo_buffer* destination = get_destination(*patch))
        velmo_sfz_add_stereo(mix, frames, velmo_buffer_get(destination) + (now - patch->player->clock) * channels,
                             channels);
}

} // namespace

void velmo_sfz_patch_mix_until(velmo_sfz_patch* patch, int64_t time)
{
    velmo_sfz_patch_state& state = patch->runtime;
    while (state.voice_count > 0 && state.rendered_until < time)
    {
        velmo_sfz_patch_output_glide_to(&state.output, get_gain(*patch), state.rendered_until,
                                        patch->mixer->sample_rate);
        const int64_t frames = std::min<int64_t>(time - state.rendered_until, velmo_sfz_chunk_frames);
        mix_chunk(patch, static_cast<uint32_t>(frames));
        state.rendered_until += frames;
    }
}

void velmo_sfz_patch_start_output(velmo_sfz_patch* patch)
{
    velmo_sfz_patch_output_start(&patch->runtime.output, get_gain(*patch));
}
