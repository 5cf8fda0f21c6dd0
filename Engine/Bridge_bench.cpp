#include "Decoders/FlacDecoder.h"
#include "Decoders/QvCodec.h"
#include "Stretching/Stretcher.h"
#include "Stringer.h"
#include "Testing/PackedSampleWriter.h"
#include "Testing/PlayingEngine.h"
#include "Testing/StreamInMemory.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <functional>

namespace Sampler
{
namespace
{

constexpr int rate = 48000;
constexpr std::uint16_t blockFrames = 512;

/// Seconds of audio for each second of the thread's time.
void reportTimesRealTime(benchmark::State& state, const char* name, double framesPerIteration)
{
    state.counters[name] = {framesPerIteration / rate, benchmark::Counter::kIsIterationInvariantRate};
}

/// A loud tone over a noise floor, as recordings are.
test::Audio recording()
{
    test::Audio audio = test::sine({.seconds = 5.0, .channels = 2, .sampleRate = rate});
    const test::Audio floor = test::noise({.seconds = 5.0, .amplitude = 0.0005, .channels = 2, .sampleRate = rate});
    std::ranges::transform(audio.samples, floor.samples, audio.samples.begin(), std::plus());
    return audio;
}

/// The aim is more than 100 times real time.
void silentRenderOfSixteenBuses(benchmark::State& state)
{
    test::PlayingEngine engine(rate);
    test::Outputs outputs(engine.outputCount, std::vector<float>(blockFrames));
    std::vector<float*> channels;
    for (std::vector<float>& channel : outputs)
        channels.push_back(channel.data());

    for (auto _ : state)
    {
        engine.setCurrentFramesPerBuffer(blockFrames);
        engine.renderStereoBuses(channels.data(), engine.outputCount, blockFrames);
    }
    reportTimesRealTime(state, "timesRealTime", blockFrames);
}
BENCHMARK(silentRenderOfSixteenBuses)->Unit(benchmark::kMicrosecond);

/// The aim for packed samples is 100 times real time, and a quarter of FLAC's speed.
void decodeStereo(benchmark::State& state, void (*populate)(velmo_decoder*), const std::string& bytes)
{
    test::StreamInMemory stream(populate);
    stream.open(bytes);
    std::vector<float> page(2 * 1000);
    for (auto _ : state)
    {
        stream.seek(0);
        for (std::uint32_t frames = 1000; stream.position() < stream.length();)
            if (stream.table.read(stream.instance, page.data(), &frames) != velmo_success)
                return state.SkipWithError("A read failed.");
    }
    reportTimesRealTime(state, "timesRealTime", stream.length());
}
BENCHMARK_CAPTURE(decodeStereo, packed, velmo_qv_codec_decoder_populate_struct, test::packAudio(recording()))
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(decodeStereo, flac, velmo_flac_decoder_populate_struct, test::encodeFlac(recording()))
    ->Unit(benchmark::kMillisecond);

/// The aim is half a block, 5.3 ms.
void suggestedPreloadsOfFiveThousandRegions(benchmark::State& state)
{
    test::PlayingEngine engine(rate);
    std::string text = "<group> ampeg_release=0.4 volume=-3 amp_veltrack=50\n";
    for (int region = 0; region < 5000; ++region)
        text +=
            stringer("<region> sample=Violins/Sustain/Close/note", region * 7919 % 5000, ".flac lokey=", region % 100,
                     " hikey=", region % 100 + 1, " pitch_keycenter=", region % 100, " offset=120 tune=3\n");
    const auto patch = engine.loadPatch(text);

    for (auto _ : state)
        benchmark::DoNotOptimize(engine.sfzPlayerGeneratorGetPatchSuggestedPreloads("x", patch, 0.25));
}
BENCHMARK(suggestedPreloadsOfFiveThousandRegions)->Unit(benchmark::kMillisecond);

void stretchOneStereoVoice(benchmark::State& state, Stretcher::Mode mode)
{
    const test::Audio source = recording();
    Stretcher stretcher({rate, 2, mode});
    stretcher.setFactors(1.25f, 1.0f);
    std::vector<float> output(2 * blockFrames);
    std::size_t position = 0;
    for (auto _ : state)
    {
        const std::uint32_t needed = stretcher.getFramesNeeded(blockFrames);
        if (position + needed >= source.frames())
            position = 0;
        stretcher.process(&source.samples[2 * position], needed, output.data());
        position += needed;
    }
    reportTimesRealTime(state, "voicesPerCore", blockFrames);
}
BENCHMARK_CAPTURE(stretchOneStereoVoice, finest, Stretcher::Mode::finest)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(stretchOneStereoVoice, faster, Stretcher::Mode::faster)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(stretchOneStereoVoice, cheapest, Stretcher::Mode::cheapest)->Unit(benchmark::kMicrosecond);

} // namespace
} // namespace Sampler
