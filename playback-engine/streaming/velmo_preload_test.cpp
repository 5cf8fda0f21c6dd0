#include "mixer/velmo_mixer.h"
#include "streaming/velmo_cache_configuration.h"
#include "support/Wait.h"
#include "testing/CountingMemory.h"
#include "testing/StreamingRig.h"

#include <gtest/gtest.h>

#include <future>

namespace
{

using enum velmo_stream_status;
using test::require;

constexpr uint32_t samples = velmo_preload_flag_samples;
constexpr uint32_t asynchronous = velmo_preload_flag_samples | velmo_preload_flag_asynchronous;

struct Preloading : testing::Test
{
    Preloading()
    {
        require(velmo_configure_cache(rig, 4, 4096));
        require(velmo_configure_sample_cache(rig, 4, 1024));
        rig.add("a.wav", audio);
    }

    /// After this call, only preloaded data can be read.
    void emptyCachesAndBreakTheDisk()
    {
        velmo_mixer_empty_caches(rig);
        rig.reader.failsToRead = true;
    }

    uint64_t permanentBytes()
    {
        uint64_t bytes = 1;
        velmo_get_permanent_sample_cache_page_memory_usage(rig, &bytes);
        return bytes;
    }

    bool isMixerLockFree()
    {
        const auto tryIt = [&]
        { return velmo_mutex_try_lock(&rig.mixer->mixer_lock) && velmo_mutex_unlock(&rig.mixer->mixer_lock) == 0; };
        return std::async(std::launch::async, tryIt).get();
    }

    test::CountingMemory memory;
    test::StreamingRig rig{memory.table()};
    const test::Audio audio = test::noiseOf(96'000);
};

TEST_F(Preloading, PreloadedSectionsStayInMemoryUntilTheyAreUnloaded)
{
    test::TestStream stream(rig, "a.wav");
    stream.read(1000, 100);
    require(velmo_preload_audio_file_section(rig, "a.wav", 1000, samples, 0.25));
    EXPECT_EQ(velmo_get_preloaded_audio_file_sample_cache_pages(rig, "a.wav"), 13u);
    EXPECT_EQ(permanentBytes(), 13u * 1024 * 2 * sizeof(float));

    stream.read(20'000, 20'000);
    emptyCachesAndBreakTheDisk();
    EXPECT_TRUE(stream.read(1000, 12'000) == framesOf(audio, 1000, 12'000));

    require(velmo_unload_all_preloaded_audio_file_sections(rig, "a.wav"));
    EXPECT_EQ(permanentBytes(), 0u);
    EXPECT_EQ(stream.prepare(1000), unreadable);
}

TEST_F(Preloading, OverlappingSectionsSharePagesAndAreRemovedWithTheFile)
{
    require(velmo_preload_audio_file_section(rig, "a.wav", 40'000, samples, 0.1));
    require(velmo_preload_audio_file_section(rig, "a.wav", 30'000, samples, 1e30));
    require(velmo_preload_audio_file_section(rig, "a.wav", 200'000, samples, 1));
    require(velmo_preload_audio_file_section(rig, "a.wav", 0, samples, 0));
    EXPECT_EQ(velmo_get_preloaded_audio_file_sample_cache_pages(rig, "a.wav"), 94u - 29u);
    EXPECT_EQ(rig.reader.instances, 0);

    emptyCachesAndBreakTheDisk();
    EXPECT_TRUE(test::TestStream(rig, "a.wav").read(30'000, 70'000) == framesOf(audio, 30'000, 70'000));

    rig.release("a.wav");
    velmo_remove_unreferenced_audio_files(rig);
    EXPECT_EQ(permanentBytes(), 0u);
}

TEST_F(Preloading, PreloadedBytePagesContainTheHeaderAndTheSection)
{
    require(velmo_preload_audio_file_section(rig, "a.wav", 49'152, 0, 1024 / 48000.0));
    EXPECT_EQ(velmo_get_preloaded_audio_file_cache_pages(rig, "a.wav"), 1u + 3u);
    EXPECT_EQ(permanentBytes(), 0u);

    emptyCachesAndBreakTheDisk();
    EXPECT_EQ(test::TestStream(rig, "a.wav").read(49'152, 1024), framesOf(audio, 49'152, 1024));
    require(velmo_unload_all_preloaded_audio_file_sections(rig, "a.wav"));
    EXPECT_EQ(velmo_get_preloaded_audio_file_cache_pages(rig, "a.wav"), 0u);
}

TEST_F(Preloading, APreloadedFilePlaysWithoutTheDiskUntilItIsUnloaded)
{
    rig.add("missing.wav");
    EXPECT_EQ(velmo_preload_audio_file(rig, "missing.wav"), velmo_error_filenotfound);
    EXPECT_EQ(velmo_preload_patches(rig), velmo_success);
    emptyCachesAndBreakTheDisk();
    test::TestStream stream(rig, "a.wav");
    EXPECT_TRUE(stream.read(0, 96'000) == audio.samples);

    require(velmo_unload_audio_file(rig, "a.wav"));
    EXPECT_EQ(stream.prepare(0), unreadable);
    EXPECT_EQ(velmo_preload_audio_file(rig, "a.wav"), velmo_error_reading);

    rig.mixer.start();
    EXPECT_EQ(velmo_preload_audio_file(rig, "a.wav"), velmo_error_running);
    EXPECT_EQ(velmo_unload_audio_file(rig, "a.wav"), velmo_error_running);
}

TEST_F(Preloading, AfterAnAsynchronousPreloadTheCallerStillHoldsTheMixerLockOnce)
{
    rig.add("missing.wav");
    const std::pair<const char*, velmo_result> cases[] = {{nullptr, velmo_error_invalidinput},
                                                          {"unknown.wav", velmo_error_filenotfound},
                                                          {"missing.wav", velmo_error_filenotfound},
                                                          {"a.wav", velmo_success}};
    for (const auto& [name, expected] : cases)
    {
        velmo_lock_mixer(rig);
        EXPECT_EQ(velmo_preload_audio_file_section(rig, name, 0, asynchronous, 0.1), expected);
        EXPECT_FALSE(isMixerLockFree());
        velmo_unlock_mixer(rig);
        EXPECT_TRUE(isMixerLockFree());
    }
}

TEST_F(Preloading, TheMixerKeepsRenderingWhileAnAsynchronousPreloadWaitsForTheDisk)
{
    rig.mixer.start();
    rig.reader.shutGate();
    auto preload = std::async(std::launch::async,
                              [&] { return velmo_preload_audio_file_section(rig, "a.wav", 0, asynchronous, 0.1); });
    EXPECT_TRUE(test::waitUntil([&] { return rig.reader.callsInProgress == 1; }));

    EXPECT_EQ(rig.mixer.render().result, velmo_success);
    EXPECT_EQ(velmo_get_preloaded_audio_file_sample_cache_pages(rig, "a.wav"), 0u);
    rig.release("a.wav");
    velmo_remove_unreferenced_audio_files(rig);
    EXPECT_EQ(velmo_get_audio_file_count(rig), 1u);

    rig.reader.openGate();
    EXPECT_EQ(preload.get(), velmo_success);
    velmo_remove_unreferenced_audio_files(rig);
    EXPECT_EQ(velmo_get_audio_file_count(rig), 0u);
}

TEST_F(Preloading, ARenderCallbackCannotPreloadASectionSynchronously)
{
    rig.mixer.feed("main", 1);
    rig.mixer.start();
    velmo_result result = velmo_success;
    rig.mixer.render([&] { result = velmo_preload_audio_file_section(rig, "a.wav", 0, samples, 0.1); });
    EXPECT_EQ(result, velmo_error_forbidden);
}

} // namespace
