#include "mixer/velmo_mixer.h"
#include "streaming/velmo_audio_file.h"
#include "streaming/velmo_audio_file_table.h"
#include "testing/StreamingRig.h"

#include <gtest/gtest.h>

namespace
{

TEST(Analysis, FindsTheSilentStretchesLongerThanFiftyMilliseconds)
{
    test::Audio audio{test::Samples(2 * 48'000, 0.5f), 2, 48000};
    const auto quieten = [&](int frame, int count) { std::fill_n(&audio.samples[2 * frame], 2 * count, -9e-5f); };
    quieten(100, 4830);
    quieten(10'000, 2400);
    quieten(43'200, 4800);
    for (int frame = 20'000; frame < 30'000; ++frame)
        // Only one channel is silent here, so this must not be reported as a silent section.
        audio.samples[2 * frame] = 0;

    test::StreamingRig rig;
    const uint32_t index = rig.add("a.wav", audio);
    ASSERT_EQ(velmo_analyze_audio_file(rig, "a.wav", true, nullptr, nullptr), velmo_success);

    std::vector<uint32_t> found;
    for (const auto& [start, length] : velmo_mixer_get_audio_file(rig, index)->silent_sections)
        found.insert(found.end(), {start, length});
    EXPECT_EQ(found, std::vector<uint32_t>({3, 100, 900, 100}));
}

TEST(Analysis, CanBeCancelledAndRequiresThatNoVoicePlaysTheFile)
{
    test::StreamingRig rig;
    rig.add("a.wav", test::noiseOf(5000));
    const auto analyze = [&]
    {
        return velmo_analyze_audio_file(
            rig, "a.wav", true, [](double done, void*) { return done < 0.5; }, nullptr);
    };
    EXPECT_EQ(analyze(), velmo_error_usercancelled);

    const test::TestStream stream(rig, "a.wav");
    EXPECT_EQ(analyze(), velmo_error_forbidden);
    rig.mixer.start();
    EXPECT_EQ(analyze(), velmo_error_running);
}

} // namespace
