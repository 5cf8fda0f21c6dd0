// Tests that voices always play the right samples, even if other threads preload files, remove files and change the
// caches at the same time. To find more errors, run this test with the thread sanitizer or the address sanitizer.
#include "mixer/velmo_mixer.h"
#include "testing/StreamingRig.h"

#include <gtest/gtest.h>

#include <deque>
#include <random>
#include <thread>

namespace
{

using test::require;

constexpr unsigned fileCount = 8;
constexpr uint32_t fileLength = 20'000;

struct StreamingUnderStress : testing::TestWithParam<uint32_t>
{
    StreamingUnderStress()
    {
        require(velmo_configure_cache(rig, 8, 1024));
        require(velmo_configure_sample_cache(rig, GetParam(), 256));
        require(velmo_create_preloader_threadpool(rig, 3, 2));
        for (unsigned file = 0; file < fileCount; ++file)
            test::writeWave(rig.folder / std::to_string(file), files.emplace_back(test::noiseOf(fileLength, file)));
    }

    /// Starts a thread that calls `step` again and again until the test ends.
    void keepDoing(std::function<void(std::mt19937&)> step)
    {
        threads.emplace_back(
            [step, seed = threads.size()](std::stop_token stop)
            {
                for (std::mt19937 random(seed); !stop.stop_requested(); std::this_thread::sleep_for(pause))
                    step(random);
            });
    }

    /// Plays a part of a file. Some frames may be missing, but the others must come from the right file and the right
    /// position.
    void playANote(std::mt19937& random)
    {
        const unsigned file = random() % fileCount;
        const std::string name = std::to_string(file);
        rig.add(name);
        test::TestStream stream(rig, name);
        rig.release(name);
        const bool isOffline = random() % 4 == 0;
        velmo_set_offline(rig, isOffline);

        for (uint32_t frame = random() % fileLength, end = frame + 3000; frame < end; frame += 100)
        {
            const test::Samples samples = stream.read(frame, 100);
            const test::Samples expected = framesOf(files[file], frame, 100);
            const bool mayHaveGaps = !isOffline && stream.status == velmo_stream_status::missing;
            ASSERT_TRUE(mayHaveGaps || stream.status == velmo_stream_status::ready);
            for (size_t i = 0; i < samples.size(); ++i)
                ASSERT_TRUE(samples[i] == expected[i] || (mayHaveGaps && samples[i] == 0)) << name << " at " << frame;
            rig.mixer.render();
        }
    }

    static constexpr std::chrono::microseconds pause{200};

    test::StreamingRig rig;
    std::vector<test::Audio> files;
    std::deque<std::jthread> threads;
};

TEST_P(StreamingUnderStress, VoicesGetTheirOwnFramesWhileEverythingElseChanges)
{
    const auto anyName = [](std::mt19937& random) { return std::to_string(random() % (fileCount + 2)); };
    const auto preload = [&](std::mt19937& random)
    {
        const uint32_t flags = velmo_preload_flag_asynchronous | (random() % 4 ? velmo_preload_flag_samples : 0);
        const velmo_result result =
            velmo_preload_audio_file_section(rig, anyName(random).c_str(), random() % fileLength, flags, 0.02);
        EXPECT_TRUE(result == velmo_success || result == velmo_error_filenotfound) << result;
    };
    keepDoing(preload);
    keepDoing(preload);
    keepDoing(
        [&](std::mt19937& random)
        {
            const std::string name = std::to_string(random() % fileCount);
            rig.add(name);
            velmo_remove_unreferenced_audio_files(rig);
            require(velmo_unload_all_preloaded_audio_file_sections(rig, name.c_str()));
            std::this_thread::sleep_for(pause);
            rig.release(name);
        });
    keepDoing(
        [&](std::mt19937& random)
        {
            rig.mixer.start();
            require(velmo_configure_sample_cache(rig, GetParam() + random() % 2, 256));
            require(velmo_configure_cache(rig, 8 + random() % 2, 1024));
            std::this_thread::sleep_for(10 * pause);
            rig.mixer.stop();
            const std::string name = anyName(random);
            static_cast<void>((random() % 2 ? velmo_preload_audio_file : velmo_unload_audio_file)(rig, name.c_str()));
        });

    std::mt19937 random(1);
    for (int note = 0; note < 600 && !HasFailure(); ++note)
        playANote(random);
    threads.clear();
    EXPECT_EQ(rig.reports().size(), 0u);
}

INSTANTIATE_TEST_SUITE_P(CachePages, StreamingUnderStress, testing::Values(4, 64));

} // namespace
