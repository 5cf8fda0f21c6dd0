/*
 * Starts mixers with a render thread through the public functions, pulls stereo blocks with
 * velmo_read_samples, and checks the samples or the error codes. The fixture has two ways of
 * reading: `read` requires success, while `readOnce` hands the result to the test. The last test
 * adds concurrent readers and a second stop, so a deadlock there shows up as a test that never
 * ends.
 */
#include "support/Measure.h"
#include "support/Wait.h"
#include "testing/MusicRig.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <future>

namespace
{

using test::require;

const velmo_event firstLevel{.level = 1};

struct Background : testing::Test, test::MusicRig
{
    /// Reads this number of blocks, and returns their left channel.
    std::vector<float> read(int blocks, uint32_t frames)
    {
        // velmo_read_samples gets no length, so `frames` has to match the block length of the
        // running mixer. With 100 stereo frames per block, block 3 starts at sample 600.
        std::vector<float> samples(blocks * frames * 2);
        for (int block = 0; block < blocks; ++block)
            require(velmo_read_samples(mixer, &samples[block * frames * 2]));
        return test::channelOf(samples, 0, 2);
    }

    velmo_result readOnce()
    {
        // Has room for 65536 stereo frames, the longest block that a start accepts in these tests.
        std::vector<float> samples(2 * 65536);
        return velmo_read_samples(mixer, samples.data());
    }
};

TEST_F(Background, ResamplingKeepsThePitchAndThePauses)
{
    addStinger({"t", "hit", 1, 1}, write(test::sine({.frequency = 1000, .seconds = 0.25, .sampleRate = 48000})));
    require(velmo_add_action_preset(mixer, "twice"));
    for (const velmo_event& event :
         {velmo_event{},
          {.type = velmo_event_type_stinger, .level = 1, .stinger_name = "hit"},
          {.type = velmo_event_type_stinger, .wait = 10'000, .level = 1, .stinger_name = "hit"}})
        require(velmo_add_event_to_action_preset(mixer, "twice", &event));
    require(velmo_start_background_with_action_preset(mixer, "twice", 44100, 100));
    const std::vector<float> left = read(4500, 100);

    // The hit lasts 0.25 s, which is 11025 output frames, so this range ends before the hit does.
    EXPECT_NEAR(test::pitch(test::Signal(left).subspan(1000, 9000), 44100), 1000, 0.1);
    const size_t first = test::onset(left, 0.1).value();
    // Skipping 20'000 frames gets past the first hit. The second one comes 10'000 ms after it,
    // which is 441'000 frames at 44100 Hz.
    EXPECT_NEAR(20'000 + test::onset(test::Signal(left).subspan(20'000), 0.1).value() - first, 441'000, 1);
}

TEST_F(Background, ReadsTheMainBusLimitedToFullScale)
{
    for (const float value : {1.5f, -2.0f, 0.25f})
    {
        mixer.feed("main", value);
        require(velmo_start_background(mixer, &firstLevel, 0, 0));
        EXPECT_EQ(read(2, 500), std::vector(1000, std::clamp(value, -1.0f, 1.0f)));
        EXPECT_EQ(velmo_set_current_frames_per_buffer(mixer, 64), velmo_error_forbidden);
        mixer.stop();
    }
}

TEST_F(Background, AFailedBackgroundStartLeavesTheMixerStopped)
{
    EXPECT_EQ(velmo_start_background(mixer, nullptr, 0, 0), velmo_error_invalidinput);
    EXPECT_EQ(velmo_start_background(mixer, &firstLevel, 0, 7), velmo_error_invalidinput);
    EXPECT_EQ(velmo_start_background(mixer, &firstLevel, 0, 65537), velmo_error_invalidinput);
    EXPECT_EQ(velmo_start_background(mixer, &firstLevel, 7999, 0), velmo_error_invalidinput);
    EXPECT_EQ(velmo_start_background(mixer, &firstLevel, 44100, 4096), velmo_error_forbidden);
    // Shows that none of the failed starts above has left the mixer running.
    EXPECT_EQ(readOnce(), velmo_error_notrunning);

    require(velmo_start_background(mixer, &firstLevel, 0, 65536));
    // The start succeeds, and only the first read reports the error. The second read shows that
    // this failure has also stopped the mixer.
    EXPECT_EQ(readOnce(), velmo_error_invalidinput);
    EXPECT_EQ(readOnce(), velmo_error_notrunning);
    start();
    EXPECT_EQ(readOnce(), velmo_error_forbidden);
}

TEST_F(Background, StoppingEndsWaitingReadersWithoutADeadlock)
{
    const auto readUntilStopped = [this]
    {
        velmo_result result = velmo_success;
        while (result == velmo_success)
            result = readOnce();
        return result;
    };
    for (int round = 0; round < 50; ++round)
    {
        require(velmo_start_background(mixer, &firstLevel, 44100, 64));
        std::future<velmo_result> readers[] = {std::async(std::launch::async, readUntilStopped),
                                               std::async(std::launch::async, readUntilStopped)};
        read(1, 64);

        // This thread stops the mixer while it holds the mixer lock. Meanwhile, the render thread and another call of
        // velmo_stop wait for this lock, and the readers wait for the render thread. This mustn't cause a deadlock.
        velmo_lock_mixer(mixer);
        auto secondStop = std::async(std::launch::async, [this] { return velmo_stop(mixer); });
        std::this_thread::sleep_for(std::chrono::milliseconds(round % 3));
        EXPECT_EQ(velmo_stop(mixer), velmo_success);
        velmo_unlock_mixer(mixer);

        // This thread kept the lock until its own stop was done, so the second stop finds a
        // stopped mixer.
        EXPECT_EQ(secondStop.get(), velmo_error_notrunning);
        for (auto& each : readers)
            EXPECT_EQ(each.get(), velmo_error_notrunning);
    }
}

} // namespace
