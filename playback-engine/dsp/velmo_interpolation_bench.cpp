/*
 * Measures the time per output frame of the two interpolation functions, for several numbers of
 * channels and block lengths.
 */
#include "dsp/velmo_interpolation.h"

#include "support/Tones.h"

#include <benchmark/benchmark.h>

#include <vector>

namespace
{

/// Transposes noise by one semitone. The arguments are the number of channels, and the number of frames for each call.
void Interpolate(benchmark::State& state, decltype(&velmo_interpolate) interpolate)
{
    const auto channels = static_cast<uint8_t>(state.range(0));
    const auto frames = static_cast<uint32_t>(state.range(1));
    const test::Audio input = test::noise({.seconds = 0.1, .channels = channels});
    std::vector<float> output(frames * channels);
    for (auto _ : state)
    {
        // Starts at frame 10, because seven earlier frames are also read.
        interpolate(input.samples.data(), channels, 10 * velmo_position_one, velmo_position_from_frames(1.0594631),
                    output.data(), frames);
        benchmark::DoNotOptimize(output.data());
    }
    // The rate is billions of frames per second, and its inverse is nanoseconds per frame. If 256
    // frames take 512 ns, the rate is 0.5 and the result is 2.
    state.counters["ns_per_frame"] =
        benchmark::Counter(frames * 1e-9, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

// Six channels are only measured here, because velmo_interpolate passes them to the portable
// function anyway.
BENCHMARK_CAPTURE(Interpolate, fastest, velmo_interpolate)->ArgsProduct({{1, 2, 6}, {16, 256}});
BENCHMARK_CAPTURE(Interpolate, portable, velmo_interpolate_portable)->ArgsProduct({{1, 2}, {256}});

} // namespace
