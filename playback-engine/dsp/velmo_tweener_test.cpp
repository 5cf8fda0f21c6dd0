/*
 * Checks ramps at single points before, during and after the change. The helper builds a new
 * tweener for each point and advances it in one step, so the points don't depend on each other.
 */
#include "dsp/velmo_tweener.h"

#include <gtest/gtest.h>

namespace
{

velmo_parameter_value valueAfter(uint32_t frames, velmo_effect_parameter start, velmo_effect_parameter target)
{
    velmo_tweener tweener{
        .start_value = start, .target_value = target, .delay = 10, .total_frames = 100, .remaining_frames = 100};
    velmo_tweener_advance(&tweener, frames);
    // The delay of 10 frames and the ramp of 100 end together after 110 frames.
    EXPECT_EQ(velmo_tweener_complete(&tweener), frames >= 110);
    return velmo_tweener_get_current_setting(&tweener).value;
}

TEST(Tweener, WaitsThenMovesLinearlyAndEndsExactlyOnTheTarget)
{
    // After 60 frames, 50 of the 100 ramp frames are over: 0.5 + 0.5 * -12.6 = -5.8.
    const std::pair<uint32_t, double> cases[] = {{0, 0.5}, {10, 0.5}, {60, -5.8}, {110, -12.1}, {999, -12.1}};
    for (const auto& [frames, value] : cases)
        EXPECT_EQ(valueAfter(frames, velmo_double_parameter(0.5), velmo_double_parameter(-12.1)).as_double, value);
}

TEST(Tweener, IntegersAreTruncatedAndBooleansChangeAtTheEnd)
{
    EXPECT_EQ(valueAfter(60, velmo_int32_parameter(0), velmo_int32_parameter(-3)).as_int32, -1);
    EXPECT_FALSE(valueAfter(109, velmo_bool_parameter(false), velmo_bool_parameter(true)).as_bool);
    EXPECT_TRUE(valueAfter(110, velmo_bool_parameter(false), velmo_bool_parameter(true)).as_bool);
}

TEST(Tweener, ARampWithoutLengthJumpsToItsTargetAfterTheDelay)
{
    // Both frame counts are zero here, so only the delay holds back the target.
    velmo_tweener jump{.start_value = velmo_double_parameter(1), .target_value = velmo_double_parameter(2), .delay = 5};
    EXPECT_EQ(velmo_tweener_get_current_setting(&jump).value.as_double, 1);
    velmo_tweener_advance(&jump, 5);
    EXPECT_EQ(velmo_tweener_get_current_setting(&jump).value.as_double, 2);
}

} // namespace
