// An example of how to use the engine in another program. It plays one note of an SFZ instrument, and saves the sound
// to a file. docs/engine-project.md explains how to compile it.
#include "velmo_sfz_player.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>

namespace
{

constexpr uint32_t sample_rate = 48000;
constexpr uint8_t channels = 2;
constexpr uint16_t frames_per_block = 512;

std::atomic<bool> has_file_error = false;

/// Ends the program if a function of the engine has failed.
void check(velmo_result result)
{
    if (result == velmo_success)
        return;
    std::fprintf(stderr, "The engine has returned error %d. velmo_result.h lists all errors.\n", result);
    std::exit(1);
}

/// The engine calls this function if a file is missing or damaged.
void report_file_error(velmo_mixer*, uint32_t, const char* message, void*)
{
    std::fprintf(stderr, "%s\n", message);
    has_file_error = true;
}

/// The engine calls this function for each bus that isn't silent. The bus "main" contains the sound of all instruments.
void copy_main_bus(velmo_mixer*, const velmo_audio_buffer* audio, const char* bus, void* block)
{
    if (std::strcmp(bus, "main") == 0)
        std::copy_n(audio->samples, audio->frames * audio->channels, static_cast<float*>(block));
}

} // namespace

int main(int argc, char** argv)
{
    if (argc != 3)
    {
        std::fprintf(stderr, "Usage: %s <instrument.sfz> <output.raw>\n", argv[0]);
        return 2;
    }

    velmo_result result = velmo_success;
    velmo_mixer* mixer =
        velmo_initialize(&result, 1, nullptr, nullptr, sample_rate, channels, frames_per_block, nullptr);
    check(result);
    check(velmo_register_diagnostics_callback(mixer, report_file_error, nullptr));
    // Wait for the disk, so that no sample is missing in the output.
    velmo_set_offline(mixer, true);

    // Load the instrument. It listens to all MIDI channels, because the last argument is 0.
    check(velmo_add_sfz_player_generator(mixer, "piano"));
    check(velmo_sfz_player_generator_set_patch(mixer, "piano", argv[1], 0, nullptr, nullptr, nullptr, 0, 0));

    // The mixer only starts if it has a theme, which is a piece of music. This theme is silent.
    check(velmo_add_theme(mixer, "silence", 4, 4, 1, 120));
    const velmo_event play_silence;
    check(velmo_start(mixer, &play_silence));

    // Play middle C on MIDI channel 1, with a velocity of 100. The type 9 stands for a note-on.
    velmo_lock_mixer(mixer);
    check(velmo_mixer_sfz_player_generator_send_midi_channel_event(mixer, "piano", 0, 0, 1, 9, 60, 100));
    velmo_unlock_mixer(mixer);

    std::ofstream output(argv[2], std::ios::binary);
    for (int block = 0; block < 200; ++block)
    {
        // Fill the block with zeros first, because the engine doesn't call copy_main_bus while the bus is silent.
        float samples[frames_per_block * channels] = {};
        check(velmo_render_buffer(mixer, copy_main_bus, samples));
        output.write(reinterpret_cast<const char*>(samples), sizeof samples);
    }
    velmo_free(mixer);

    output.close();
    if (!output)
        std::fprintf(stderr, "%s can't be written.\n", argv[2]);
    return output && !has_file_error ? 0 : 1;
}
