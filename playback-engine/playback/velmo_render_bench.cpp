// Measures how much time the mixer itself needs for a render. The measured mixer has 17 buses, like the mixer of the
// player: the bus "main", a bus for the SFZ player, and 15 outputs.
#include "mixer/velmo_mixer.h"
#include "streaming/velmo_preloader_threadpool.h"
#include "support/Files.h"
#include "support/Tones.h"
#include "support/Wait.h"
#include "testing/CountingMemory.h"
#include "testing/TestMixer.h"
#include "velmo_sfz_player.h"

#include <benchmark/benchmark.h>

#include <string>

namespace
{

using test::require;

constexpr uint32_t sampleRate = 48000;
constexpr uint16_t blockFrames = 64;

void playOnEveryBus(test::TestMixer& mixer)
{
    require(velmo_add_sfz_player_generator(mixer, "x"));
    mixer.feed("x", 0.25f);
    for (int output = 1; output <= 15; ++output)
    {
        const std::string name = std::to_string(output);
        mixer.addBusWithoutSend(name.c_str());
        mixer.feed(name.c_str(), 0.25f);
        require(velmo_set_effect_parameter(mixer, name.c_str(), 0, 0, velmo_double_parameter(-3), 0));
    }
    require(velmo_set_current_frames_per_buffer(mixer, blockFrames));
    mixer.start();
}

void render(velmo_mixer* mixer)
{
    const auto look = [](velmo_mixer*, const velmo_audio_buffer* audio, const char*, void*)
    { benchmark::DoNotOptimize(audio->samples[0]); };
    require(velmo_render_buffer(mixer, look, nullptr));
}

/// Measures the time for blocks of 64 frames. The argument of the benchmark is the maximum length of a block, which
/// shouldn't make a difference.
void Render17Buses(benchmark::State& state)
{
    test::TestMixer mixer({sampleRate, static_cast<uint16_t>(state.range(0))});
    playOnEveryBus(mixer);
    for (auto _ : state)
        render(mixer);

    // Show the time for rendering a block in percent of the duration of the block. The first argument is one percent of
    // this duration. With kInvert, the benchmark library divides the measured time by the first argument.
    state.counters["percent_of_block"] =
        benchmark::Counter(double{blockFrames} / sampleRate / 100,
                           benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
BENCHMARK(Render17Buses)->Arg(64)->Arg(32768);

/// Releases the key that was pressed twelve notes ago, and presses the next one. The notes repeat after two octaves.
void playNextNote(velmo_mixer* mixer, int note)
{
    constexpr uint8_t noteOff = 8;
    constexpr uint8_t noteOn = 9;
    for (const auto& [type, step] : {std::pair{noteOff, note + 12}, {noteOn, note}})
        require(velmo_call_locked(mixer, velmo_mixer_sfz_player_generator_send_midi_channel_event, "x", 0, 0, 1, type,
                                  48 + step % 24, 100));
    test::waitUntil([mixer] { return velmo_preloader_threadpool_is_idle(mixer->preloader_threadpool); });
}

/// Counts how often the allocator is called during rendering, while streamed notes constantly begin and end.
void MemoryCallsWhileRendering(benchmark::State& state)
{
    const test::TempDir folder;
    test::writeWave(folder / "tone.wav", test::sine({.seconds = 4, .channels = 2}));
    test::writeFile(folder / "patch.sfz", "<region> sample=tone.wav ampeg_release=0.05");

    test::CountingMemory memory;
    test::TestMixer mixer({sampleRate, 32768, memory.table()});
    require(velmo_configure_sample_cache(mixer, 1024, 1024));
    require(velmo_create_preloader_threadpool(mixer, 2, 2));
    playOnEveryBus(mixer);
    require(velmo_sfz_player_generator_set_patch(mixer, "x", (folder / "patch.sfz").c_str(), 0, nullptr, nullptr,
                                                 nullptr, 0, 0));

    const uint64_t before = test::CountingMemory::callsOnThisThread();
    int block = 0;
    double voices = 0;
    for (auto _ : state)
    {
        if (block++ % 50 == 0)
            playNextNote(mixer, block / 50);
        render(mixer);
        voices += velmo_sfz_player_generator_get_active_voice_count(mixer, "x");
    }
    state.counters["memory_calls"] = static_cast<double>(test::CountingMemory::callsOnThisThread() - before);
    state.counters["voices"] = benchmark::Counter(voices, benchmark::Counter::kAvgIterations);
}
BENCHMARK(MemoryCallsWhileRendering)->Iterations(10000);

} // namespace
