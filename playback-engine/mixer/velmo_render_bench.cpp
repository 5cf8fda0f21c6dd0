// What the mixer itself costs in a render, with the player's layout: "main", a generator's bus and 15 outputs.
#include "testing/CountingMemory.h"
#include "testing/TestMixer.h"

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

/// The argument is the longest block that the buffers have room for, which should make no difference.
void Render17Buses(benchmark::State& state)
{
    test::TestMixer mixer({sampleRate, static_cast<uint16_t>(state.range(0))});
    playOnEveryBus(mixer);
    for (auto _ : state)
        render(mixer);

    // Inverted, the rate "hundredths of a second of audio for each second of work" is a percentage of real time.
    state.counters["percent_of_block"] =
        benchmark::Counter(double{blockFrames} / sampleRate / 100,
                           benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
BENCHMARK(Render17Buses)->Arg(64)->Arg(32768);

void MemoryCallsWhileRendering(benchmark::State& state)
{
    test::CountingMemory memory;
    test::TestMixer mixer({sampleRate, 32768, memory.table()});
    playOnEveryBus(mixer);

    const uint64_t before = test::CountingMemory::callsOnThisThread();
    for (auto _ : state)
        render(mixer);
    state.counters["memory_calls"] = static_cast<double>(test::CountingMemory::callsOnThisThread() - before);
}
BENCHMARK(MemoryCallsWhileRendering)->Iterations(10000);

} // namespace
