// Tests how the engine plays sample files of every format, intact and damaged.

#include "Drives.h"
#include "Stringer.h"
#include "mixer/velmo_mixer.h"
#include "streaming/velmo_preloader_threadpool.h"
#include "support/AllocationCounter.h"
#include "support/Measure.h"
#include "support/SleepingDrive.h"
#include "support/Wait.h"
#include "testing/PackedSampleWriter.h"
#include "testing/PlayingEngine.h"
#include "testing/TestArchives.h"

#include <gtest/gtest.h>

#include <array>
#include <cerrno>
#include <cmath>
#include <thread>

namespace Sampler
{
namespace
{

constexpr double step24 = 1.0 / (1 << 23);

/// Returns noise with two different channels. Its volume changes regularly, so that the packed-sample format has to use
/// each of its widths: 8, 16 and 24 bits.
test::Audio stereoSignal(double seconds)
{
    test::Audio audio = test::noise({.seconds = seconds, .channels = 2});
    for (std::size_t i = 0; i < audio.samples.size(); ++i)
    {
        const double level = std::array{1e-6, 1e-4, 0.02}[i / 4096 % 3];
        audio.samples[i] = static_cast<float>(level * audio.samples[i]);
    }
    return audio;
}

void writeEveryFormat(const test::TempDir& folder, const test::Audio& audio)
{
    test::writeWave(folder / "a.wav", audio, 24);
    test::writeFlac(folder / "a.flac", audio);
    test::writeFile(folder / "a.packed", test::packAudio(audio, {.modes = {0, 1, 2, 3, 4}, .widths = {8, 8, 16, 24}}));
}

test::Outputs playAlone(test::PlayingEngine& engine, const std::string& region, std::size_t frames)
{
    const auto patch = engine.loadPatch("<region> " + region);
    engine.noteOn();
    const test::Outputs outputs = engine.render(frames);
    engine.noteOff();
    engine.render(512);
    engine.sfzPlayerGeneratorRemovePatch("x", patch);
    return outputs;
}

TEST(Playback, EveryFormatGivesTheSameSamples)
{
    test::PlayingEngine engine;
    writeEveryFormat(engine.folder, stereoSignal(0.5));

    for (const int offset : {0, 5555})
    {
        const test::Outputs wave = playAlone(engine, stringer("sample=a.wav offset=", offset), 23000);
        ASSERT_GT(test::peak(wave[0]), 0.001);
        for (const char* file : {"a.flac", "a.packed"})
        {
            const test::Outputs other = playAlone(engine, stringer("sample=", file, " offset=", offset), 23000);
            EXPECT_LE(test::largestDifference(other[0], wave[0]), step24) << file << " from " << offset;
            EXPECT_LE(test::largestDifference(other[1], wave[1]), step24) << file << " from " << offset;
        }
    }
}

TEST(Playback, TruncatedFilesEndTheirVoiceAndCauseNoLoudNoise)
{
    test::PlayingEngine engine;
    writeEveryFormat(engine.folder, stereoSignal(0.1));

    for (const std::string file : {"a.wav", "a.flac", "a.packed"})
    {
        const std::string bytes = test::readFile(engine.folder / file);
        for (std::size_t size = 0; size < bytes.size(); size += size < 70 ? 1 : bytes.size() / 5)
        {
            const std::string cut = stringer(size, file);
            test::writeFile(engine.folder / cut, bytes.substr(0, size));
            const auto patch = engine.loadPatch("<region> sample=" + cut);
            engine.noteOn();

            EXPECT_LE(test::peak(engine.render(6000, 2048)[0]), 0.011) << cut;
            EXPECT_EQ(engine.sfzPlayerGeneratorGetActiveVoiceCount("x"), 0u) << cut;
            engine.sfzPlayerGeneratorRemovePatch("x", patch);
        }
    }
}

TEST(Playback, AReadingErrorInMidNoteEndsThatVoiceOnly)
{
    test::PlayingEngine engine;
    const std::string packed = test::packAudio(test::sine({.frequency = 1000.0, .amplitude = 0.25}));
    test::writeFile(engine.folder / "broken.packed", packed.substr(0, packed.size() / 2));
    test::writeWave(engine.folder / "whole.wav", test::sine({.amplitude = 0.25}));
    engine.loadPatch("<region> sample=broken.packed <region> sample=whole.wav");

    engine.noteOn();
    const std::vector<float> left = engine.render(35000)[0];
    const test::Signal early = std::span(left).first(8820);
    const test::Signal late = std::span(left).last(8820);

    EXPECT_GT(test::amplitudeAt(early, 1000.0, 44100), 0.1);
    EXPECT_LT(test::amplitudeAt(late, 1000.0, 44100), 0.001);
    EXPECT_NEAR(test::amplitudeAt(late, 440.0, 44100), test::amplitudeAt(early, 440.0, 44100), 0.001);
    EXPECT_EQ(engine.sfzPlayerGeneratorGetActiveVoiceCount("x"), 1u);
}

/// Starts a note every ten blocks, on one of four keys, and holds it for eight blocks. Returns the peak of the audio.
double playNotes(test::PlayingEngine& engine, int blocks)
{
    std::array<float, 512> left;
    std::array<float, 512> right;
    const std::array channels{left.data(), right.data()};
    double loudest = 0.0;
    for (int block = 0; block < blocks; ++block)
    {
        engine.setCurrentFramesPerBuffer(512);
        engine.sfzPlayerGeneratorSendTempoChangeEvent("x", 0, 80.0 + block % 97);
        if (block % 10 == 0)
            engine.noteOn(60 + block / 10 % 4);
        if (block % 10 == 8)
            engine.noteOff(60 + block / 10 % 4);
        engine.renderStereoBuses(channels.data(), 2, 512);
        loudest = std::max(loudest, test::peak(left));
    }
    return loudest;
}

TEST(Playback, TheAudioThreadNeitherAllocatesNorReleases)
{
    test::PlayingEngine engine;
    engine.setOffline(false);
    writeEveryFormat(engine.folder, test::sine({.amplitude = 0.05, .channels = 2}));
    engine.loadPatch("<group> ampeg_release=0.3 <region> sample=a.wav <region> sample=a.flac <region> sample=a.packed");
    const auto stretched = engine.loadPatch("<region> sample=a.flac bpmcenter=120 bpmscaler=1 ampeg_release=0.1");
    const auto cluster = engine.sfzPlayerGeneratorAddPatchCluster("x", 0.5f);
    engine.sfzPlayerGeneratorSetPatchCluster("x", stretched, cluster);
    engine.sfzPlayerGeneratorSetPatchClusterAutoTempo("x", cluster, true);
    for (const char* file : {"a.wav", "a.flac", "a.packed"})
        engine.preloadAudioFileSection(engine.folder / file, 0, 0.25, 3);
    playNotes(engine, 40);

    const test::AllocationCounter counter;
    const double loudest = playNotes(engine, 10 * 44100 / 512);
    EXPECT_EQ(counter.allocations(), 0u);
    EXPECT_EQ(counter.releases(), 0u);
    EXPECT_GT(loudest, 0.05);
}

TEST(Playback, PatchesAndBusesCanBeAddedAndRemovedWhileAnotherThreadRenders)
{
    test::PlayingEngine engine;
    engine.setOffline(false);
    writeEveryFormat(engine.folder, test::sine({.seconds = 0.3, .amplitude = 0.05, .channels = 2}));
    const std::array files{"a.wav", "a.flac", "a.packed"};
    std::jthread audio(
        [&](const std::stop_token& stop)
        {
            while (!stop.stop_requested())
            {
                playNotes(engine, 10);
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
        });

    for (std::size_t round = 0; round < 30; ++round)
    {
        const std::string path = engine.writePatch(stringer("<region> sample=", files[round % 3]));
        const auto patch = engine.sfzPlayerGeneratorSetPatch("x", path, 2, 0, 0);
        const std::int32_t bus = engine.addConSordinoBus();
        engine.sfzPlayerGeneratorSetPatchDestinationBus("x", patch, engine.getConSordinoBusName(bus));
        for (const PatchPreloadEntry& entry : engine.sfzPlayerGeneratorGetPatchSuggestedPreloads("x", patch, 0.1))
            engine.preloadAudioFileSection(entry.fileName, 0, entry.seconds, 3);
        std::this_thread::sleep_for(std::chrono::milliseconds(3));
        engine.sfzPlayerGeneratorOverridePatch("x", patch, path, 2, 0, 0);
        engine.sfzPlayerGeneratorRemovePatch("x", patch);
        engine.removeUnreferencedAudioFiles();
        engine.removeConSordinoBus(bus);
        engine.getMemoryManager()->deallocate();
    }

    EXPECT_TRUE(test::waitUntil([&] { return engine.removeUnreferencedAudioFiles(); }));
    EXPECT_EQ(engine.getAudioFileCount(), 0u);
    EXPECT_EQ(engine.refreshPermanentMemoryUsage(), 0u);
}

/// Renders blocks of 512 frames. After each block, waits until the preloader threads have read everything that they
/// can.
test::Outputs renderAfterReading(test::PlayingEngine& engine, int blocks)
{
    test::Outputs outputs(test::PlayingEngine::outputCount);
    for (int block = 0; block < blocks; ++block)
    {
        const auto rendered = engine.render(512);
        for (std::size_t channel = 0; channel < outputs.size(); ++channel)
            outputs[channel].insert(outputs[channel].end(), rendered[channel].begin(), rendered[channel].end());
        EXPECT_TRUE(test::waitUntil(
            [&] { return velmo_preloader_threadpool_is_idle(engine.getMixer()->preloader_threadpool); }));
    }
    return outputs;
}

TEST(Playback, IfADriveStopsRespondingNotesFromOtherDrivesContinueAndTheEngineCanBeDestroyed)
{
    const test::TempDir folder;
    const auto tone = test::sine({.seconds = 10, .channels = 2});
    for (const char* file : {"a.wav", "b.wav", "c.wav"})
        test::writeWave(folder / file, tone, 16);
    test::writeFile(folder / "d.qvarc", test::plainArchive({{"d.wav", test::readFile(folder / "a.wav")}}));
    test::SleepingDrive drive(folder.path());
    if (!drive.isMounted())
        GTEST_SKIP() << "Nothing can be mounted here.";
    {
        test::PlayingEngine engine;
        engine.setOffline(false);
        test::writeWave(engine.folder / "e.wav", tone, 16);
        engine.loadPatch("<region> pan=100 sample=e.wav");
        for (const char* file : {"a.wav", "b.wav", "c.wav", "d.qvarc/d.wav"})
            engine.loadPatch("<region> pan=-100 sample=" + folder / file);
        engine.noteOn();
        renderAfterReading(engine, 20);

        drive.fallAsleep();
        renderAfterReading(engine, 200);
        // The next note has to open its file again. Wait until the system has dropped the file from its cache, because
        // otherwise the note could play without the drive.
        EXPECT_TRUE(test::waitUntil([&] { return findInMemory(folder / "d.qvarc") == EAGAIN; }));
        engine.noteOn();
        // When the drive counts as missing, its notes may still be playing samples that are already in memory. Give
        // them time to end before the output is checked.
        EXPECT_TRUE(test::waitUntil([&] { return !isDriveThere(folder / "a.wav"); }));
        renderAfterReading(engine, 200);
        const auto without = renderAfterReading(engine, 20);
        EXPECT_EQ(test::rms(without[0]), 0.0);
        EXPECT_GT(test::rms(without[1]), 0.1);

        drive.wakeUp();
        EXPECT_TRUE(test::waitUntil([&] { return test::rms(renderAfterReading(engine, 1)[0]) > 0.1; }));
        drive.fallAsleep();
        renderAfterReading(engine, 200);
    }
    drive.wakeUp();
}

} // namespace
} // namespace Sampler
