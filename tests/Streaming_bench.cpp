// Measures how many voices an instance can play from the disk in real time, at 48000 Hz in blocks of 256 frames. All
// notes start within one second and are held. To measure the memory correctly, run each benchmark in its own process.
//
// The benchmark "fromDisk" plays notes from the disk, "fromMemory" plays files that are already decoded, "bareLoop"
// only decodes the files, and "idle" plays no notes. These are the expected results on an idle machine:
//
// - "fromDisk" has no underruns with 2000 voices, or with 1000 voices for Ogg Vorbis. An underrun is a block that
//   differs from an offline render. Both results must also be reached if the rendering thread gets only 60 percent of a
//   core, as in "fromDisk/wave/2000/60".
// - The processor time for 500 voices (cpu_s) fulfils this condition:
//   fromDisk - idle <= 2 * (bareLoop + fromMemory - idle)

#include "ExtendedEngine.h"
#include "Orchestra.h"
#include "QvBackend/Files/MicPosition/QvInstrumentDefinition.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Processing/Rendering/AudioQueue.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvBackend/testing/TestInstance.h"
#include "SamplerDataReader.h"

#include <benchmark/benchmark.h>

#include <sched.h>
#include <sys/resource.h>

#include <fstream>
#include <future>
#include <thread>

namespace
{

using test::Orchestra;
using enum Orchestra::Format;
using Clock = std::chrono::steady_clock;

constexpr int blockFrames = 256;
constexpr int blocksPerSecond = Orchestra::sampleRate / blockFrames;
constexpr int blockCount = (Orchestra::sampleSeconds + 1) * blocksPerSecond;
constexpr std::chrono::nanoseconds blockTime{1'000'000'000LL * blockFrames / Orchestra::sampleRate};

double cpuSeconds()
{
    return static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}

double peakMebibytes()
{
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return static_cast<double>(usage.ru_maxrss) / 1024;
}

/// The thread on which an instance of the player renders, unless its `latencyBufferCount` is 0.
class RenderingThread
{
public:
    RenderingThread()
    {
        for (const auto& task : std::filesystem::directory_iterator("/proc/self/task"))
            if (std::string name; std::getline(std::ifstream(task.path() / "comm"), name) && name == "Renderer")
                folder = task.path();
    }

    double cpuSeconds() const
    {
        double nanoseconds = 0;
        std::ifstream(folder / "schedstat") >> nanoseconds;
        return nanoseconds / 1e9;
    }

    /// Imitates a slower processor: another thread occupies the same core, so that the rendering thread only gets this
    /// percentage of each millisecond. To end this, destroy the returned thread.
    std::jthread holdTo(std::int64_t percent) const
    {
        const int id = std::stoi(folder.filename());
        sched_param priority{};
        cpu_set_t core;
        CPU_ZERO(&core);
        CPU_SET(std::thread::hardware_concurrency() - 1, &core);
        if (sched_getparam(id, &priority) != 0 || priority.sched_priority++ == 0 ||
            sched_setaffinity(id, sizeof(core), &core) != 0)
            throw std::runtime_error("This benchmark needs the permission to use real-time scheduling.");

        return std::jthread(
            [=](const std::stop_token& stop)
            {
                sched_setaffinity(0, sizeof(core), &core);
                sched_setscheduler(0, SCHED_FIFO, &priority);
                for (auto next = Clock::now(); !stop.stop_requested(); std::this_thread::sleep_until(next))
                {
                    const auto end = Clock::now() + std::chrono::microseconds(10 * (100 - percent));
                    next = std::max(next + std::chrono::milliseconds(1), end);
                    while (Clock::now() < end)
                    {
                    }
                }
            });
    }

private:
    std::filesystem::path folder;
};

struct Performance
{
    std::vector<float> left;
    int lateBlocks = 0;
    std::uint32_t mostVoices = 0;
};

/// An instance of the player with default settings, except that the number of voices isn't limited.
struct Stage : test::TestInstance
{
    explicit Stage(const Orchestra& orchestra)
    {
        model.getRenderer().latencyBufferCount.reset();
        model.getRenderer().prepareToPlay(sampleRate, ::blockFrames);
        auto& files = Sampler::QvBackendFileManager::getInstance();
        model.loadInstrument(*files.loadInstrumentDefinition({orchestra.getMicPositionPath()}));
        for (const auto& instrument : model.instruments.snapshot())
            for (const auto& articulation : instrument->articulations.snapshot())
                articulation->softVoiceLimit.set(0);
        waitForPreloads();
    }

    Sampler::ExtendedEngine& getEngine() const { return model.getRenderer().getEngine(); }

    Performance perform(std::int64_t voices, bool live)
    {
        auto& renderer = model.getRenderer();
        renderer.setNonRealtime(!live);
        juce::AudioBuffer<float> buffer(Sampler::outputChannelCount, ::blockFrames);
        juce::MidiBuffer midi;
        Performance performance;
        performance.left.reserve(blockCount * ::blockFrames);

        const auto keys = static_cast<int>(voices / Orchestra::filesPerKey);
        const auto start = Clock::now();
        for (int block = 0, key = 0; block < blockCount; ++block)
        {
            if (live)
                std::this_thread::sleep_until(start + block * blockTime);
            for (; key < keys && key * blocksPerSecond / keys <= block; ++key)
                midi.addEvent(juce::MidiMessage::noteOn(1, Orchestra::lowestKey + key, 1.0f), 0);
            renderer.processBlock(Sampler::spanOf(buffer), midi, {});
            midi.clear();
            performance.lateBlocks += Clock::now() > start + (block + 1) * blockTime;
            performance.mostVoices = std::max<std::uint32_t>(performance.mostVoices, renderer.getActiveVoiceCount());
            std::copy_n(buffer.getReadPointer(0), ::blockFrames, std::back_inserter(performance.left));
        }
        return performance;
    }
};

Performance measure(benchmark::State& state, Stage& stage, std::int64_t voices)
{
    Performance performance;
    const RenderingThread renderingThread;
    const double before = cpuSeconds();
    const double renderingBefore = renderingThread.cpuSeconds();
    for (auto _ : state)
        performance = stage.perform(voices, true);
    state.counters["cpu_s"] = cpuSeconds() - before;
    state.counters["rendering_s"] = renderingThread.cpuSeconds() - renderingBefore;
    state.counters["late_blocks"] = performance.lateBlocks;
    state.counters["voices"] = performance.mostVoices;
    state.counters["peak_MiB"] = peakMebibytes();
    return performance;
}

void fromDisk(benchmark::State& state, Orchestra::Format format)
{
    const Orchestra orchestra(format);
    Performance live;
    {
        Stage stage(orchestra);
        orchestra.evict();
        std::jthread competitor;
        if (state.range(1) < 100)
            competitor = RenderingThread().holdTo(state.range(1));
        live = measure(state, stage, state.range(0));
    }
    const Performance offline = Stage(orchestra).perform(state.range(0), false);

    int underruns = 0;
    for (std::size_t frame = 0; frame < live.left.size(); frame += blockFrames)
        if (!std::equal(&live.left[frame], &live.left[frame] + blockFrames, &offline.left[frame]) && underruns++ == 0)
            state.counters["first_underrun_s"] = static_cast<double>(frame) / Orchestra::sampleRate;
    state.counters["underruns"] = underruns;
}

void fromMemory(benchmark::State& state)
{
    const Orchestra orchestra(wave);
    Stage stage(orchestra);
    for (int index = 0; index < state.range(0); ++index)
        stage.getEngine().preloadAudioFileSection(orchestra.getSamplePath(index), 0, Orchestra::sampleSeconds,
                                                  Sampler::ModelingEngine::preloadDecoded);
    measure(state, stage, state.range(0));
}

void idle(benchmark::State& state)
{
    Stage stage{Orchestra(wave)};
    measure(state, stage, 0);
}

/// An empty instance should need less than 50 MiB of memory.
void emptyInstance(benchmark::State& state)
{
    test::TestInstance instance;
    for (auto _ : state)
        instance.render(instance.blockFrames);
    state.counters["peak_MiB"] = peakMebibytes();
}

/// Many systems allow a process to open only 1024 files. Half of them are left to the host, so the result should be
/// less than 512.
void descriptorsOfFourInstances(benchmark::State& state)
{
    const Orchestra orchestra(wave);
    std::array stages{Stage(orchestra), Stage(orchestra), Stage(orchestra), Stage(orchestra)};
    std::ptrdiff_t most = 0;
    for (auto _ : state)
    {
        std::vector<std::future<Performance>> performances;
        for (Stage& stage : stages)
            performances.push_back(std::async(std::launch::async, [&] { return stage.perform(500, true); }));
        while (performances.back().wait_for(blockTime) == std::future_status::timeout)
            most = std::max(most, std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}));
    }
    state.counters["descriptors"] = static_cast<double>(most);
}

void decodeWhole(const velmo_data_reader_functions& reader, const velmo_decoder& decoder, const std::string& path)
{
    const velmo_memory_functions* const memory = &velmo_system_memory_functions;
    void* const file = reader.create_instance(memory, reader.user_data);
    void* const instance = decoder.create_instance(memory, decoder.user_data);
    if (!reader.open(file, path.c_str()) || decoder.open(instance, &reader, file) != velmo_success)
        throw std::runtime_error("Cannot open " + path);

    float samples[2 * 4096];
    for (std::uint32_t frames = 4096; decoder.get_position(instance) < decoder.get_length(instance);)
        if (decoder.read(instance, samples, &frames) != velmo_success)
            throw std::runtime_error("Cannot decode " + path);
    decoder.free_instance(instance, memory);
    reader.free_instance(file, memory);
}

/// Reads and decodes the files that fromDisk() plays, but without the player. Uses a single thread, and reads one file
/// after the other.
void bareLoop(benchmark::State& state, Orchestra::Format format)
{
    const Orchestra orchestra(format);
    Stage stage(orchestra);
    Sampler::SamplerDataReaderProvider reader;
    velmo_decoder decoder;
    if (stage.getEngine().getDecoderByName(orchestra.getDecoderName(), &decoder) != velmo_success)
        return state.SkipWithError("No such decoder.");

    orchestra.evict();
    const double before = cpuSeconds();
    for (auto _ : state)
        for (int index = 0; index < state.range(0); ++index)
            decodeWhole(*reader.getFunctions(), decoder, orchestra.getSamplePath(index));
    state.counters["cpu_s"] = cpuSeconds() - before;
}

void once(benchmark::internal::Benchmark* benchmark)
{
    benchmark->Iterations(1)->Unit(benchmark::kSecond);
}

BENCHMARK(emptyInstance)->Apply(once);
BENCHMARK_CAPTURE(fromDisk, wave, wave)->Apply(once)->Args({500, 100})->Args({2000, 100})->Args({2000, 60});
BENCHMARK_CAPTURE(fromDisk, flac, sealedFlac)->Apply(once)->Args({500, 100})->Args({2000, 100})->Args({2000, 60});
BENCHMARK_CAPTURE(fromDisk, vorbis, vorbis)->Apply(once)->Args({500, 100})->Args({1000, 100})->Args({1000, 60});
BENCHMARK_CAPTURE(bareLoop, wave, wave)->Apply(once)->Arg(500);
BENCHMARK_CAPTURE(bareLoop, flac, sealedFlac)->Apply(once)->Arg(500);
BENCHMARK_CAPTURE(bareLoop, vorbis, vorbis)->Apply(once)->Arg(500);
BENCHMARK(fromMemory)->Apply(once)->Arg(500);
BENCHMARK(idle)->Apply(once);
BENCHMARK(descriptorsOfFourInstances)->Apply(once);

} // namespace
