/*
 * Tests the length of themes, the distances between beats, the checks made when a theme is added,
 * and the position at which playback starts. The tests rely on the theme "t" that `TestMixer`
 * already contains, so an added theme gets index 1. Tests of playback go through `velmo_start` and
 * then read the position back in seconds.
 */
#include "music/velmo_theme.h"

#include "mixer/velmo_mixer.h"
#include "music/velmo_musical_time.h"
#include "testing/TestMixer.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{

using test::require;
using test::TestMixer;

double lengthOf(velmo_mixer* mixer, const char* theme)
{
    double seconds = 0;
    require(velmo_get_theme_length_in_seconds(mixer, theme, &seconds));
    return seconds;
}

TEST(Theme, ItsLengthFollowsTempoAndTimeSignature)
{
    TestMixer mixer;
    require(velmo_add_theme(mixer, "jig", 6, 8, 10, 120));
    EXPECT_EQ(lengthOf(mixer, "t"), 64);
    // 6 * 10 = 60 eighth notes at 120 quarter notes per minute last 0.25 s each.
    EXPECT_EQ(lengthOf(mixer, "jig"), 15);
    EXPECT_EQ(velmo_get_theme_length_in_seconds(mixer, "none", nullptr), velmo_error_themenotfound);
}

TEST(Theme, DistancesBetweenBeatsAreMeasuredForwardsAndWrapAroundAtTheEnd)
{
    TestMixer mixer;
    require(velmo_add_theme(mixer, "bar", 4, 4, 1, 60));
    velmo_theme* theme = &mixer->themes[1];
    velmo_theme_calculate_total_length(theme);
    const auto distance = velmo_theme_get_distance_in_frames_between_absolute_beats;
    EXPECT_EQ(distance(theme, 2, 3), mixer->sample_rate);
    EXPECT_EQ(distance(theme, 3, 2), 3 * mixer->sample_rate);
    // Beats 1 and 9 are two whole rounds of four beats apart, which counts as one full length and
    // not as 0.
    EXPECT_EQ(distance(theme, 1, 9), 4 * mixer->sample_rate);
}

TEST(Theme, AddingChecksNameAndValues)
{
    TestMixer mixer;
    EXPECT_EQ(velmo_add_theme(mixer, "a/b", 4, 4, 1, 120), velmo_error_invalidinput);
    EXPECT_EQ(velmo_add_theme(mixer, "u", 0, 4, 1, 120), velmo_error_invalidinput);
    EXPECT_EQ(velmo_add_theme(mixer, "u", 4, 0, 1, 120), velmo_error_invalidinput);
    EXPECT_EQ(velmo_add_theme(mixer, "u", 4, 4, 0, 120), velmo_error_invalidinput);
    EXPECT_EQ(velmo_add_theme(mixer, "u", 4, 4, 1, 0.5), velmo_error_invalidinput);
    EXPECT_EQ(velmo_add_theme(mixer, "u", 4, 4, 1, NAN), velmo_error_invalidinput);
    EXPECT_EQ(velmo_add_theme(mixer, "t", 4, 4, 1, 120), velmo_error_duplicate);
    mixer.start();
    EXPECT_EQ(velmo_add_theme(mixer, "u", 4, 4, 1, 120), velmo_error_running);
    EXPECT_EQ(velmo_get_theme_count(mixer), 1u);
}

TEST(Theme, PlaybackStartsAtTheBarOfTheStartEventAndLoops)
{
    TestMixer mixer;
    require(velmo_add_theme(mixer, "short", 1, 4, 2, 7200)); // Two bars of 400 frames.
    const velmo_event event{.theme = 1, .bar = 2};
    require(velmo_start(mixer, &event));

    double seconds = 0;
    EXPECT_EQ(velmo_get_active_theme_index(mixer, &seconds), 1);
    EXPECT_NEAR(seconds * 48000, 400, 1e-6);
    mixer.render();
    velmo_get_active_theme_index(mixer, &seconds);
    // The position wraps from 400 + 512 = 912 to frame 112.
    EXPECT_NEAR(seconds * 48000, (400 + 512) % 800, 1e-6);
}

TEST(Theme, AThemeShorterThanAFrameStillRenders)
{
    TestMixer mixer;
    // A beat lasts about 0.000003 frames here. The start event takes a frame modulo the theme's
    // length, so the length must not become 0.
    require(velmo_add_theme(mixer, "blink", 1, 4, 1, 1e12));
    const velmo_event event{.theme = 1};
    require(velmo_start(mixer, &event));
    EXPECT_EQ(mixer.render().result, velmo_success);
}

} // namespace
