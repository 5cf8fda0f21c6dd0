// Measures how long it takes to start and to render adaptive music, and to load projects and archives.
#include "midi/velmo_midi_file.h"
#include "midi/velmo_midi_output.h"
#include "mixer/velmo_mixer.h"
#include "sfz/velmo_sfz_render.h"
#include "support/Measure.h"
#include "testing/CountingMemory.h"
#include "testing/MusicRig.h"
#include "velmo_project.h"
#include "velmo_sfz_player.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <thread>

namespace
{

using test::MusicRig, test::require;

// The mixer of the first benchmark uses this block size. reportShareOfBlock uses it for its
// percentage whatever the block size of the rig is.
constexpr uint16_t blockFrames = 64;

/// Reports the time of one iteration as a percentage of the duration of a block of 64 frames.
void reportShareOfBlock(benchmark::State& state)
{
    // The rate divides the value by the time of one iteration, and kInvert turns this into time
    // divided by value. The value is a hundredth of a block: 64 / 48000 s is 1.33 ms, so an
    // iteration of 13.3 µs is reported as 1.
    state.counters["percent_of_block"] = benchmark::Counter(
        blockFrames / 48000.0 / 100, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

/// The argument of the benchmark is the sample rate of the files.
void SixteenTracksInCrossfade(benchmark::State& state)
{
    MusicRig rig({.blockFrames = blockFrames});
    const std::string file =
        rig.write(test::noise({.seconds = 4, .channels = 2, .sampleRate = static_cast<int>(state.range(0))}));
    // Tracks 'a' to 'p' get a segment on both levels, which makes 32 sources that share one file.
    for (char name = 'a'; name < 'a' + 16; ++name)
        for (const int32_t level : {1, 2})
            rig.addSegment({"t", {name}, level, 1}, file, 1, 2);
    // The crossfade has to outlast the measuring loop, otherwise the sources of level 1 would end
    // and the later iterations would have less to render.
    rig.setOption({}, velmo_option_crossfade_time, 6e7);
    rig.addPool();
    // Four seconds are the whole length of the file, so the loop measures rendering and not the
    // disk.
    require(velmo_preload_audio_file_section(rig, file.c_str(), 0, velmo_preload_flag_samples, 4));
    rig.start();
    // The change of level is queued and rendered before the loop, so that its start isn't
    // measured.
    rig.queue({.level = 2});
    rig.renderUntil(test::barFrames);

    for (auto _ : state)
        require(velmo_render_buffer(rig, nullptr, nullptr));
    state.counters["sources"] = velmo_get_active_source_count(rig);
    reportShareOfBlock(state);
}
BENCHMARK(SixteenTracksInCrossfade)->Arg(48000)->Arg(44100);

void EndOfTheLongestMidiSegment(benchmark::State& state)
{
    MusicRig rig;
    rig.addPlayer();
    const velmo_midi_file* longest = nullptr;
    for (const auto& path : test::installedMidiFiles())
    {
        velmo_midi_file* file = nullptr;
        require(velmo_call_locked(rig, velmo_mixer_load_midi_file, path.c_str(), &file));
        // With equal event counts, the file that was loaded first stays selected.
        if (!longest || file->events.size > longest->events.size)
            longest = file;
    }
    velmo_sfz_player* player = rig.mixer->generators[0].player;
    for (auto _ : state)
    {
        velmo_midi_output_send_final_events({player}, 0, longest->events);
        // The read requests are issued inside the loop, so their cost is part of the reported
        // time.
        require(velmo_sfz_player_issue_read_requests(player));
    }
    state.counters["events"] = longest->events.size;
    reportShareOfBlock(state);
}
BENCHMARK(EndOfTheLongestMidiSegment);

void StartWithAStingerWithoutAGrid(benchmark::State& state)
{
    MusicRig rig({.bars = 64});
    rig.addStinger({"t", "hit", 1, 1}, rig.writeConstant(0.5f, 1000));
    rig.setOption({}, velmo_option_agility_interval, 0.0);
    rig.setOption({}, velmo_option_pickup, 4.0);
    for (auto _ : state)
    {
        // Each start needs a stop before the next iteration. The timer isn't paused, so the result
        // includes both.
        rig.start({.level = 1, .stinger = 0});
        rig.mixer.stop();
    }
    reportShareOfBlock(state);
}
BENCHMARK(StartWithAStingerWithoutAGrid);

/// Plays thirty seconds of music with changes of level and theme, stingers, ramps, MIDI and twenty voices. Returns how
/// often the renders allocated or freed memory.
uint64_t perform(MusicRig& rig, bool isLive)
{
    require(test::buildBand(rig));
    rig.addPool();
    require(velmo_preload_audio_file_section(rig, "keys/tone.wav", 0, velmo_preload_flag_samples, 0.25));
    velmo_set_offline(rig, !isLive);
    rig.reader.delay = std::chrono::microseconds(isLive ? 2000 : 0);
    // Both passes use the same seed, so that random choices don't make their output differ. It has
    // to be set before the music starts.
    velmo_prng_initialize(&rig.mixer->random, 7);
    require(velmo_start_with_action_preset(rig, "begin"));

    uint64_t calls = 0;
    const auto start = std::chrono::steady_clock::now();
    // With blocks of 144 frames at 48000 Hz, a block lasts 3 ms and 10,000 blocks last 30 seconds.
    for (int block = 0; block < 10'000; ++block)
    {
        if (block % 1000 == 100)
            require(velmo_run_action_preset(rig, "travel"));
        // The integer division gives level 1 at block 700 and level 2 at block 850 of each
        // thousand.
        if (block % 1000 == 700 || block % 1000 == 850)
            rig.queue({.wait = 100, .level = block % 1000 / 400, .stinger = 0});
        if (block % 100 == 0)
            require(velmo_run_action_preset(rig, block % 200 == 0 ? "send" : "softer"));
        // The sixth number runs from 64 to 73 and then starts again: block 16 gives 65, block 144
        // gives 73, block 160 gives 64.
        if (block % 16 == 0)
            require(velmo_call_locked(rig, velmo_mixer_sfz_player_generator_send_midi_channel_event, "keys", 0, 3, 1, 9,
                                      64 + block / 16 % 10, 60));
        // The deadline is computed from the start, so a late block doesn't delay the following
        // ones.
        if (isLive)
            std::this_thread::sleep_until(start + block * std::chrono::milliseconds(3));
        // Subtracting the count before and adding the count after leaves the difference, even
        // though the unsigned value wraps in between: 10 before and 13 after give 3. Calls by
        // other threads and by the presets above aren't counted.
        calls -= test::CountingMemory::callsOnThisThread();
        require(rig.renderBlock());
        calls += test::CountingMemory::callsOnThisThread();
    }
    return calls;
}

void RealTimeFromASlowDisk(benchmark::State& state)
{
    const test::TempDir folder;
    test::writeBandFiles(folder.path());
    for (auto _ : state)
    {
        // This is declared before the rigs and so destroyed after them, because they use its
        // memory functions.
        test::CountingMemory memory;
        const MusicRig::Settings settings{
            .blockFrames = 144, .memory = memory.table(), .basePath = folder.path().c_str()};
        MusicRig offline(settings), live(settings);
        perform(offline, false);
        state.counters["memory_calls"] = static_cast<double>(perform(live, true));
        state.counters["difference_to_offline"] = test::largestDifference(offline.heard, live.heard);
        state.counters["voices"] = velmo_sfz_player_generator_get_active_voice_count(live, "keys");
    }
}
// One iteration already contains thirty seconds of paced playback. Real time is needed because CPU
// time would leave out the sleeping.
BENCHMARK(RealTimeFromASlowDisk)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

/// Each segment has its own file. If the argument of the benchmark is 1, measures how long it takes to load the
/// project, otherwise to save it.
void ThousandSegments(benchmark::State& state)
{
    MusicRig rig({.bars = 50});
    // Twenty tracks get 50 segments of one bar each. Segment 999, for example, belongs to track
    // 't' and starts at bar 50.
    for (int segment = 0; segment < 1000; ++segment)
        rig.addSegment({"t", {static_cast<char>('a' + segment / 50)}, 1, 1}, rig.writeConstant(0.5f, 10),
                       segment % 50 + 1, 1);
    uint32_t uuids = 0;
    // Twelve zero bytes are followed by a counter in the last four, so UUIDs are cheap to make and
    // don't repeat. The first one has the number 1.
    const auto number = [](uint8_t* uuid, void* count)
    { *reinterpret_cast<uint32_t*>(std::fill_n(uuid, 12, 0)) = ++*static_cast<uint32_t*>(count); };
    velmo_register_uuid_generator(rig, number, &uuids);
    const std::string text = velmo_serialize(rig, nullptr, 0, nullptr);
    for (auto _ : state)
    {
        if (state.range(0))
            require(velmo_deserialize(rig, text.c_str(), 0, 0));
        else
            benchmark::DoNotOptimize(velmo_serialize(rig, nullptr, 0, nullptr));
    }
}
BENCHMARK(ThousandSegments)->ArgName("load")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void ArchiveOf20000Entries(benchmark::State& state)
{
    MusicRig rig;
    for (int entry = 0; entry < 20'000; ++entry)
        test::writeFile(rig.folder / ("samples/" + std::to_string(entry) + ".wav"), "x");
    // The command changes into the folder first, so that the entries have relative paths such as
    // samples/7.wav. The option -0 stores them without compression.
    if (std::system(("cd '" + rig.folder.path().string() + "' && zip -q -0 -r all.zip samples").c_str()) != 0)
        return state.SkipWithError("zip has failed.");
    for (auto _ : state)
        require(velmo_set_archive(rig, (rig.folder / "all.zip").c_str()));
}
BENCHMARK(ArchiveOf20000Entries)->Iterations(20)->Unit(benchmark::kMillisecond);

} // namespace
