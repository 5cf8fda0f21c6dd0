#include "support/Measure.h"
#include "support/Wait.h"
#include "testing/CountingMemory.h"
#include "testing/StreamingRig.h"

#include <gtest/gtest.h>

#include <functional>
#include <future>
#include <random>

namespace
{

using enum velmo_stream_status;
using test::require;

TEST(AudioStream, ReadsAtAnyPositionReturnTheFramesOfTheFileAndZerosAfterItsEnd)
{
    const std::pair<const char*, void (*)(velmo_mixer*)> setUps[] = {
        {"no sample cache", [](velmo_mixer*) {}},
        {"four pages in each cache",
         [](velmo_mixer* mixer)
         {
             require(velmo_configure_cache(mixer, 4, 256));
             require(velmo_configure_sample_cache(mixer, 4, 128));
         }},
        {"pages longer than the file",
         [](velmo_mixer* mixer)
         {
             require(velmo_configure_cache(mixer, 4, 1 << 20));
             require(velmo_configure_sample_cache(mixer, 4, 65536));
         }},
        {"offline, beside a pool",
         [](velmo_mixer* mixer)
         {
             require(velmo_configure_sample_cache(mixer, 16, 256));
             require(velmo_create_preloader_threadpool(mixer, 2, 2));
             velmo_set_offline(mixer, true);
         }},
    };
    const test::Audio audio = test::noiseOf(30'001);
    for (const auto& [name, setUp] : setUps)
    {
        test::StreamingRig rig;
        setUp(rig);
        rig.add("a.wav", audio);
        test::TestStream stream(rig, "a.wav");
        std::mt19937 random(1);
        for (int i = 0; i < 200; ++i)
        {
            const uint32_t frame = random() % 33'000;
            const uint32_t count = random() % 3000;
            ASSERT_TRUE(stream.read(frame, count) == framesOf(audio, frame, count)) << name << " at " << frame;
            ASSERT_EQ(stream.status, ready) << name;
            rig.finishBlockAndWaitForPool();
        }
        EXPECT_EQ(stream.read(UINT32_MAX - 10, 100), test::Samples(200)) << name;
    }
}

TEST(AudioStream, MonoFilesAreCopiedToBothChannelsAndKeepTheirSampleRate)
{
    test::StreamingRig rig;
    require(velmo_configure_sample_cache(rig, 8, 4096));
    const test::Audio mono = test::noise({.seconds = 0.2, .sampleRate = 22050});
    rig.add("a.wav", mono);

    test::TestStream stream(rig, "a.wav");
    ASSERT_EQ(stream.prepare(0), ready);
    EXPECT_EQ(stream.facts, (velmo_audio_facts{22050, 4410, 1}));
    const test::Samples samples = stream.read(0, 4410);
    EXPECT_EQ(test::channelOf(samples, 0, 2), mono.samples);
    EXPECT_EQ(test::channelOf(samples, 1, 2), mono.samples);
}

TEST(AudioStream, AFileIsOpenedOnceAndReadInLargePieces)
{
    test::StreamingRig rig;
    require(velmo_configure_sample_cache(rig, 64, 1024));
    rig.add("a.wav", test::noiseOf(80'000));

    test::TestStream stream(rig, "a.wav");
    for (uint32_t frame = 0; frame < 80'000; frame += 500)
        stream.read(frame, 500);
    EXPECT_EQ(rig.reader.openedFiles().size(), 1u);
    EXPECT_EQ(rig.reader.reads, 10);
}

TEST(AudioStream, OfflineReadsWaitForTheDriveUnlessItTimesOutOrTheRenderIsAbandoned)
{
    test::StreamingRig rig;
    require(velmo_configure_sample_cache(rig, 8, 1024));
    const test::Audio audio = test::noiseOf(1000);
    const auto readWhileLate = [&](const char* name, const std::function<void()>& endWait)
    {
        rig.add(name, audio);
        test::TestStream stream(rig, name);
        rig.reader.isLate = true;
        const std::size_t earlierTries = rig.reader.openedFiles().size();
        auto samples = std::async(std::launch::async, [&] { return stream.read(0, 1000); });
        EXPECT_TRUE(test::waitUntil([&] { return rig.reader.openedFiles().size() > earlierTries + 3; }));
        endWait();
        return samples.get();
    };
    EXPECT_EQ(readWhileLate("a.wav", [&] { rig.reader.isLate = false; }), framesOf(audio, 0, 1000));
    EXPECT_TRUE(rig.reports().empty());
    EXPECT_EQ(readWhileLate("b.wav", [&] { rig.reader.silence = std::chrono::minutes(2); }), test::Samples(2000));
    rig.reader.silence = std::chrono::seconds(0);
    EXPECT_EQ(rig.reports().size(), 1u);
    EXPECT_EQ(readWhileLate("c.wav", [&] { velmo_abandon_renders(rig); }), test::Samples(2000));
    EXPECT_EQ(rig.reports().size(), 1u);
}

TEST(AudioStream, TheNextNoteTriesAnUnreadableFileAgain)
{
    test::StreamingRig rig;
    require(velmo_configure_sample_cache(rig, 8, 128));
    rig.add("a.wav");
    test::TestStream first(rig, "a.wav");
    EXPECT_EQ(first.prepare(0), unreadable);
    EXPECT_EQ(first.read(5000, 10), test::Samples(20));
    EXPECT_EQ(rig.reports().size(), 1u);

    test::writeWave(rig.folder / "a.wav", test::noiseOf(100));
    EXPECT_EQ(test::TestStream(rig, "a.wav").prepare(0), ready);
}

TEST(AudioStream, AReplacedFileIsNotMixedWithTheOldPagesInMemory)
{
    test::StreamingRig rig;
    require(velmo_configure_sample_cache(rig, 4, 128));
    rig.add("a.wav", test::noiseOf(50'000));
    EXPECT_EQ(test::TestStream(rig, "a.wav").prepare(0), ready);

    rig.mixer.start();
    test::writeWave(rig.folder / "a.wav", test::noiseOf(60'000));
    EXPECT_EQ(test::TestStream(rig, "a.wav").prepare(40'000), unreadable);
}

TEST(AudioStream, AfterAFailedAllocationReadsReturnTheRightFramesOrAnError)
{
    const test::TempDir folder;
    const std::string names[] = {folder / "a.wav", folder / "a.ogg"};
    test::writeWave(names[0], test::noise({.seconds = 0.1}));
    test::writeVorbis(names[1], test::noiseOf(5000));

    for (const std::string& name : names)
    {
        test::Samples expected;
        const auto play = [&](test::CountingMemory& memory)
        {
            try
            {
                test::StreamingRig rig(memory.table());
                require(velmo_configure_sample_cache(rig, 8, 256));
                rig.add(name);
                require(velmo_preload_audio_file_section(rig, name.c_str(), 0, 0, 0.01));
                require(velmo_preload_audio_file_section(rig, name.c_str(), 0, velmo_preload_flag_samples, 0.01));
                require(velmo_preload_audio_file(rig, name.c_str()));
                test::TestStream stream(rig, name);
                const test::Samples samples = stream.read(0, 3000);
                if (expected.empty())
                    expected = samples;
                EXPECT_TRUE(samples == expected || stream.status == unreadable);
                require(velmo_create_preloader_threadpool(rig, 2, 1));
            }
            catch (const std::runtime_error&)
            {
                EXPECT_TRUE(memory.hasFailed());
            }
        };
        test::CountingMemory plenty;
        play(plenty);
        test::failEachAllocation(play);
    }
}

} // namespace
