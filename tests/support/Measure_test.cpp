/*
 * Checks the measuring functions with a generated tone of known pitch and level, and with a signal
 * that contains NaN.
 */
#include "Measure.h"

#include "Tones.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(Measure, FindsPitchAndLevelOfATone)
{
    const auto tone = test::sine({.frequency = 261.63, .seconds = 0.2, .amplitude = 0.25}).samples;
    EXPECT_NEAR(test::cents(test::pitch(tone, 44100), 261.63), 0, 0.01);
    EXPECT_NEAR(test::amplitudeAt(tone, 261.63, 44100), 0.25, 1e-4);
    EXPECT_LT(test::amplitudeAt(tone, 523.25, 44100), 1e-5);
}

TEST(Measure, TheResultIsNaNIfTheSignalContainsNaN)
{
    // Normal samples follow the NaN, so a maximum that forgets it would be noticed.
    const float signal[] = {0.1f, NAN, 0.2f, 0.3f};
    EXPECT_TRUE(std::isnan(test::peak(signal)));
    EXPECT_TRUE(std::isnan(test::largestStep(signal)));
}
