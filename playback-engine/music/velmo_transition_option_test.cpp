// Tests transition options and presets, and what they control: agility points, levels and variations.
#include "mixer/velmo_mixer.h"
#include "music/velmo_agility.h"
#include "music/velmo_musical_time.h"
#include "music/velmo_track_playing.h"
#include "testing/MusicRig.h"

#include <gtest/gtest.h>

#include <cmath>
#include <set>

namespace
{

using test::MusicRig, test::require;

constexpr int32_t interval = velmo_option_agility_interval;

// Builds a theme "t" of 32 bars with two loop tracks, of which only "a" gets a variation. One beat
// takes 24,000 frames, so the 128 beats last 3,072,000 frames. The frame numbers in the tests
// follow from this.
struct TransitionOptions : testing::Test, MusicRig
{
    TransitionOptions() : MusicRig({.bars = 32})
    {
        for (const char* track : {"a", "b"})
            require(velmo_add_audio_loop_track(mixer, "t", track));
        addSilence({"t", "a", 1, 1});
    }

    void addSilence(const velmo_source_filter& source) { require(velmo_add_loop_source(mixer, &source)); }

    /// Returns the value of the option `interval`: the number of beats between two points at which the music may
    /// change. If the option can't be read, returns the negative error code.
    double get(const velmo_source_filter& filter, bool exact = false, const char* preset = nullptr)
    {
        double value = 0;
        const velmo_result result = velmo_get_transition_option_double(mixer, &filter, interval, preset, exact, &value);
        return result == velmo_success ? value : -result;
    }

    uint32_t count(const velmo_source_filter& filter, const char* preset = nullptr)
    {
        return velmo_get_transition_option_count(mixer, &filter, preset, false);
    }

    velmo_place place(const velmo_source_filter& filter)
    {
        velmo_place found;
        require(velmo_call_locked(mixer, velmo_mixer_find_place, filter, &found));
        velmo_theme_calculate_total_length(found.theme);
        return found;
    }

    // The result is at least `offset`. Without `pickup`, the distance runs to the agility point
    // itself, otherwise to the start of the pickup before it.
    uint32_t framesUntil(uint32_t cursor, uint32_t offset = 0, uint32_t* pickup = nullptr)
    {
        return velmo_mixer_get_frames_until_agility_point(place({"t", "a"}), cursor, offset, 0, pickup);
    }

    uint32_t onOrBefore(uint32_t cursor)
    {
        return velmo_mixer_get_absolute_agility_point_frame_on_or_before_theme_cursor(place({"t", "a"}), cursor, 0);
    }
};

TEST_F(TransitionOptions, InvalidNumbersTypesValuesAndTargetsAreRejected)
{
    const velmo_source_filter all, unknown{"none"}, noLevel{"t", "a", 2};
    // One value that isn't a finite number is enough to have the whole array refused.
    const double broken[] = {1, NAN};
    EXPECT_EQ(velmo_set_transition_option_int32(mixer, &all, interval, 1, nullptr, false), velmo_error_invaliddatatype);
    EXPECT_EQ(velmo_set_transition_option_double(mixer, &all, 13, 1, nullptr, false), velmo_error_invalidinput);
    EXPECT_EQ(velmo_set_transition_option_double(mixer, &all, interval, INFINITY, nullptr, false),
              velmo_error_invalidinput);
    EXPECT_EQ(velmo_set_transition_option_double_array(mixer, &all, 5, broken, 2, nullptr, false),
              velmo_error_invalidinput);
    EXPECT_EQ(velmo_set_transition_option_double(mixer, &all, interval, 1, "none", false),
              velmo_error_transitionpresetnotfound);
    EXPECT_EQ(velmo_set_transition_option_double(mixer, &unknown, interval, 1, nullptr, false),
              velmo_error_themenotfound);
    EXPECT_EQ(velmo_set_transition_option_double(mixer, &noLevel, interval, 1, nullptr, false),
              velmo_error_levelnotfound);
    EXPECT_EQ(count({}), 0u);
}

TEST_F(TransitionOptions, TheNarrowestScopeDecides)
{
    setOption({"t"}, interval, 2.0);
    setOption({"t", "a"}, interval, 3.0);
    EXPECT_EQ(get({"t"}), 2);
    EXPECT_EQ(get({"t", "b"}), 2);
    EXPECT_EQ(get({"t", "a", 1, 1}), 3);
    // The level has no value of its own, and `exact` keeps the lookup from going up to the track.
    EXPECT_EQ(get({"t", "a", 1}, true), -velmo_error_transitionoptionnotset);
    // The lookup goes from an element to its parents, not down to its children, so the value of
    // the theme doesn't show here.
    EXPECT_EQ(get({}), -velmo_error_transitionoptionnotset);
    EXPECT_EQ(get({"", "a"}), -velmo_error_invalidinput);

    const velmo_source_filter all;
    char track[velmo_name_capacity];
    int32_t level = 0;
    // The option of the theme is listed before that of its track, so index 1 is the one of "a".
    // The level of -1 shows that the option isn't set for a particular level.
    require(velmo_get_transition_option_info(mixer, &all, 1, nullptr, false, nullptr, nullptr, nullptr, track, &level,
                                             nullptr));
    EXPECT_STREQ(track, "a");
    EXPECT_EQ(level, -1);

    const velmo_source_filter a{"t", "a"};
    require(velmo_remove_transition_options(mixer, &a, 0, nullptr, false));
    EXPECT_EQ(get(a), 2);
}

TEST_F(TransitionOptions, AnArrayIsCopiedUpToTheCapacityOfTheBuffer)
{
    const velmo_source_filter all;
    const double points[] = {1, 3, 4.5};
    require(velmo_set_transition_option_double_array(mixer, &all, 5, points, 3, nullptr, false));
    double elements[3] = {};
    // The buffer has room for 3 elements but is declared to hold 2. A write past the capacity
    // would show up in the third element, which must stay 0.
    uint32_t size = 2;
    require(velmo_get_transition_option_double_array(mixer, &all, 5, nullptr, false, elements, &size));
    EXPECT_EQ(size, 3u);
    EXPECT_EQ(std::vector(elements, elements + 3), (std::vector{1.0, 3.0, 0.0}));
    bool truth = false;
    EXPECT_EQ(velmo_get_transition_option_bool(mixer, &all, 5, nullptr, false, nullptr), velmo_success);
    EXPECT_EQ(velmo_get_transition_option_bool(mixer, &all, 5, nullptr, false, &truth), velmo_error_invalidinput);
}

TEST_F(TransitionOptions, SettingAnOptionExclusivelyClearsItForAllChildrenInThatPreset)
{
    setOption({"t", "a", 1, 1}, interval, 3.0);
    // The copy is made before the exclusive call, so it keeps its own 3 for the variation.
    require(velmo_add_transition_preset(mixer, "other", "default"));
    const velmo_source_filter theme{"t"};
    require(velmo_set_transition_option_double(mixer, &theme, interval, 2, nullptr, true));
    EXPECT_EQ(get({"t", "a", 1, 1}), 2);
    EXPECT_EQ(get({"t", "a", 1, 1}, false, "other"), 3);
}

TEST_F(TransitionOptions, PresetsAreCopiedRenamedAndRemovedWithTheirOptions)
{
    for (const int32_t option : {1, 2, 3, 4, 7})
        setOption({"t", "a"}, option, 8.0);
    // This preset gets index 1 and "fast/slow" gets index 2. When "second" is removed, the options
    // of "fast/slow" must move to index 1 too, or the count below wouldn't find them.
    require(velmo_add_transition_preset(mixer, "second", nullptr));
    require(velmo_add_transition_preset(mixer, "fast/slow", "default"));
    EXPECT_EQ(velmo_add_transition_preset(mixer, "fourth", "none"), velmo_error_transitionpresetnotfound);
    EXPECT_EQ(velmo_remove_transition_preset(mixer, "default"), velmo_error_invalidinput);
    require(velmo_remove_transition_preset(mixer, "second"));
    EXPECT_EQ(velmo_get_transition_preset_count(mixer), 2u);
    EXPECT_EQ(count({}, "fast/slow"), 5u);
    EXPECT_EQ(count({}), 5u);

    // An empty name stands for "default", which is taken at this point. Once "default" has been
    // renamed, the same call gets past the check for duplicates and fails because the new name is
    // empty.
    EXPECT_EQ(velmo_set_transition_preset_name(mixer, "fast/slow", ""), velmo_error_duplicate);
    require(velmo_set_transition_preset_name(mixer, "default", "first"));
    EXPECT_EQ(velmo_set_transition_preset_name(mixer, "fast/slow", ""), velmo_error_invalidinput);
}

TEST_F(TransitionOptions, AgilityPointsFollowBeatsAnIntervalOrAList)
{
    EXPECT_EQ(framesUntil(1000), 23'000u);
    EXPECT_EQ(framesUntil(24'000), 0u);
    EXPECT_EQ(framesUntil(3'071'999), 1u);
    EXPECT_EQ(framesUntil(0, 2 * 3'072'000 + 1), 2 * 3'072'000u + 24'000);

    setOption({"t"}, interval, 4.0);
    setOption({"t"}, velmo_option_pickup, 1.0);
    uint32_t pickup = 0;
    // The next point is at 4 beats, frame 96,000. Its pickup of 1 beat starts 24,000 frames
    // earlier, at 72,000.
    EXPECT_EQ(framesUntil(0, 1, &pickup), 72'000u);
    EXPECT_EQ(pickup, 24'000u);
    EXPECT_EQ(framesUntil(72'001, 0, &pickup), 95'999u);
    EXPECT_EQ(onOrBefore(100'000), 72'000u);
    // The point at frame 0 has its pickup at the end of the previous round, so the result wraps
    // around to 3,048,000.
    EXPECT_EQ(onOrBefore(0), 3'072'000u - 24'000);

    // 100 beats are 2,400,000 frames. The next multiple would lie beyond the 128 beats of the
    // theme, so the start of the theme is the next point.
    setOption({"t"}, interval, 100.0);
    EXPECT_EQ(framesUntil(2'400'001), 3'072'000u - 2'400'001);

    const velmo_source_filter theme{"t"};
    // Beats are counted from 1: 3 lies at 2 * 24,000 = 48,000 and 6.5 at 5.5 * 24,000 = 132,000.
    // The 2 follows a larger number, and the checks below expect that it is passed over.
    const double points[] = {3, 2, 6.5};
    require(velmo_set_transition_option_double_array(mixer, &theme, velmo_option_agility_points, points, 3, nullptr,
                                                     false));
    EXPECT_EQ(framesUntil(0), 48'000u);
    EXPECT_EQ(framesUntil(48'001), 132'000u - 48'001);
    EXPECT_EQ(framesUntil(132'001), 3'072'000u - 132'001 + 48'000);
    // The point at 48,000 is still ahead, so the last one of the previous round counts, less the
    // pickup of 1 beat that is still set.
    EXPECT_EQ(onOrBefore(30'000), 132'000u - 24'000);
}

TEST_F(TransitionOptions, EveryBeatIsFoundOnceEvenIfItsFrameHasToBeRounded)
{
    require(velmo_set_theme_basic_info(mixer, "t", 4, 4, 32, 110));
    uint64_t frame = 0;
    for (uint64_t beat = 1; beat < 128; ++beat)
    {
        // An offset of 1 skips the beat at `frame` itself. At a tempo of 110, a beat takes about
        // 26,181.8 frames, and the expected position is rounded down: beat 1 is at 26,181 and beat
        // 2 at 52,363.
        frame += framesUntil(frame, 1);
        ASSERT_EQ(frame, beat * 48000 * 60 / 110);
        ASSERT_EQ(framesUntil(frame), 0u);
        ASSERT_EQ(onOrBefore(frame), frame);
    }
}

TEST_F(TransitionOptions, SecondsBecomeBarsAndBeats)
{
    int16_t bar = 0;
    double beat = 0;
    // At 2 beats per second, 2.25 seconds are 4.5 beats: a bar of 4 and half a beat more, which is
    // bar 2, beat 1.5. A negative time gives the start of the theme.
    for (const auto& [seconds, expected] : {std::pair{1.0, std::pair{1, 3.0}}, {2.25, {2, 1.5}}, {-1, {1, 1}}})
    {
        require(velmo_convert_seconds_to_bars_and_beats(mixer, "t", &bar, &beat, seconds));
        EXPECT_EQ(std::pair(int{bar}, beat), expected);
    }
}

TEST(LevelRules, ChooseOneOfTheExistingLevelsOrSilence)
{
    struct Case
    {
        velmo_level_rule rule;
        int32_t playing, wanted, chosen;
    };
    // The track has the levels 3, 7 and 11, and 0 is silence. For the nearest level, 5 is equally
    // far from 3 and 7: 7 wins if it is playing, but 3 if nothing is. 1 is closer to 0 than to 3,
    // which gives silence.
    const Case cases[] = {
        {velmo_level_rule_higher, 0, 4, 7},  {velmo_level_rule_higher, 0, 99, 11},
        {velmo_level_rule_lower, 0, 6, 3},   {velmo_level_rule_lower, 0, 2, 0},
        {velmo_level_rule_nearest, 0, 5, 3}, {velmo_level_rule_nearest, 7, 5, 7},
        {velmo_level_rule_nearest, 0, 6, 7}, {velmo_level_rule_nearest, 0, 1, 0},
        {velmo_level_rule_towards, 3, 9, 7}, {velmo_level_rule_towards, 11, 4, 11},
        {velmo_level_rule_towards, 7, 1, 0}, {velmo_level_rule_silence, 3, 4, 0},
        {velmo_level_rule_silence, 3, 7, 7},
    };
    MusicRig rig;
    for (const int32_t level : {7, 3, 11})
        rig.addSegment({"t", "a", level, 1}, rig.writeConstant(0.5f, 100), 1, 1);
    velmo_place track;
    require(velmo_call_locked(rig, velmo_mixer_find_track, "t", "a", &track));
    for (const auto& [rule, playing, wanted, chosen] : cases)
    {
        rig.setOption({}, velmo_option_level_rule, rule);
        rig.start({.level = playing});
        const uint32_t position = velmo_track_absolute_level_to_level_index(track, wanted, 0);
        // Positions are counted from 1, and 0 stands for silence.
        EXPECT_EQ(position ? track.track->levels[position - 1].number : 0, chosen) << rule << " for " << wanted;
        rig.mixer.stop();
    }
}

TEST_F(TransitionOptions, AShuffleDrawsEachVariationOnceAndNoneTwiceInARow)
{
    for (const uint32_t size : {2, 3, 4})
    {
        addSilence({"t", "a", 1, static_cast<int32_t>(size)});
        const velmo_place level = place({"t", "a", 1});
        ASSERT_TRUE(velmo_level_reset_progression_state(level.level));
        // No index equals `size`, so the first draw passes the comparison. `last` outlives the
        // cycle, so the end of one shuffle is also compared with the start of the next.
        uint32_t last = size;
        for (int cycle = 0; cycle < 100; ++cycle)
        {
            std::set<uint32_t> drawn;
            for (uint32_t draw = 0; draw < size; ++draw)
            {
                const uint32_t index = velmo_level_get_next_variation_index(level, 0, 0);
                ASSERT_NE(std::exchange(last, index), index);
                drawn.insert(index);
            }
            ASSERT_EQ(drawn.size(), size);
        }
    }
}

TEST_F(TransitionOptions, AStingerCanChooseAmongTheVariationsThatCanStartEarliest)
{
    const std::string file = writeConstant(0.5f, 100);
    for (const int32_t variation : {1, 2, 3})
        addStinger({"t", "hit", 1, variation}, file);
    // Variation 1 may only start every 4 beats, the others on each beat. The set below holds
    // indices counted from 0, so 1 and 2 are variations 2 and 3.
    setOption({"t", "hit", 1, 1}, interval, 4.0);
    setOption({"t", "hit"}, velmo_option_stinger_choice, 1);
    std::set<uint32_t> drawn;
    for (int draw = 0; draw < 100; ++draw)
        drawn.insert(velmo_level_get_next_variation_index(place({"t", "hit", 1}), 1, 0));
    EXPECT_EQ(drawn, (std::set<uint32_t>{1, 2}));
}

} // namespace
