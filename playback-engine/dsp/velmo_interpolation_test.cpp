/*
 * Runs the same tests on both interpolation functions, with one, two and five channels. Most calls
 * go through read(), which cuts out just the input frames that may be read. The results are
 * compared with an ideal sine, with the input itself, or with the same frames calculated in
 * another way.
 */
#include "dsp/velmo_interpolation.h"

#include "support/Measure.h"
#include "support/Tones.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <vector>

namespace
{

struct Interpolation : testing::TestWithParam<std::tuple<decltype(&velmo_interpolate), int>>
{
    /// Interpolates a copy of the audio that contains only the frames that may be read. So the address sanitizer
    /// detects if any other frame is read.
    std::vector<float> read(const test::Audio& audio, uint64_t position, uint64_t step, uint32_t frames) const
    {
        // `position` must be at least seven frames and `frames` at least 1; otherwise these
        // subtractions wrap.
        const uint32_t first = velmo_position_whole_frames(position) - velmo_interpolation_frames_before;
        const uint32_t last = velmo_position_whole_frames(position + (frames - 1) * step);
        const std::vector<float> input(&audio.samples[first * channels],
                                       &audio.samples[(last + velmo_interpolation_frames_after + 1) * channels]);
        std::vector<float> output(frames * channels);
        // The copy starts seven frames before the whole position, so only the fraction is passed
        // on. For position 10.25, the copy starts at frame 3 and the new position is 0.25.
        interpolate(&input[velmo_interpolation_frames_before * channels], channels, position % velmo_position_one, step,
                    output.data(), frames);
        return output;
    }

    const decltype(&velmo_interpolate) interpolate = std::get<0>(GetParam());
    // Must be declared before `noise`, which uses it for its initialisation.
    const int channels = std::get<1>(GetParam());
    const test::Audio noise = test::noise({.seconds = 0.1, .channels = channels});
    const uint64_t start = 10 * velmo_position_one;
};

TEST_P(Interpolation, AShiftedToneDiffersFromTheIdealOneByLessThanMinus70Decibels)
{
    for (const double frequency : {100.0, 1000.0, 3000.0, 5000.0, 8000.0, 12000.0, 15000.0})
    {
        // At 14 keys up, 2000 output frames reach input frame 4497, so 0.1 seconds at 44100 Hz
        // wouldn't be enough.
        const test::Audio tone = test::sine({.frequency = frequency, .seconds = 0.2, .channels = channels});
        for (const int keys : {-24, -13, -1, 1, 14})
        {
            const double speed = std::exp2(keys / 12.0);
            std::vector<float> error = read(tone, start, velmo_position_from_frames(speed), 2000);
            // The division drops the channel, so all channels of a frame are compared with the
            // same ideal value. Tones that exceed half the sample rate after the shift are no
            // problem, because the sine is calculated at the same positions.
            for (size_t index = 0; index < error.size(); ++index)
                error[index] -=
                    0.5 * std::sin(2 * std::numbers::pi * frequency * (10 + index / channels * speed) / 44100);
            EXPECT_LT(test::decibels(test::rms(error) / test::rms(tone.samples)), -70) << frequency << " Hz, " << keys;
        }
    }
}

TEST_P(Interpolation, WholePositionsReturnTheInputFramesExactly)
{
    // With step 1, velmo_interpolate only copies the frames. Step 2 makes it use the filter, whose
    // weights at whole positions are 1 for the frame itself and 0 for the others.
    for (const int step : {1, 2})
    {
        const std::vector<float> output = read(noise, start, step * velmo_position_one, 21);
        // With two channels and step 2, index 5 is channel 1 of output frame 2. It must equal
        // channel 1 of input frame 10 + 2 * 2 = 14.
        for (int index = 0; index < 21 * channels; ++index)
            ASSERT_EQ(output[index], noise.samples[(10 + index / channels * step) * channels + index % channels]);
    }
}

TEST_P(Interpolation, ChannelsAreInterpolatedIndependently)
{
    const uint64_t step = velmo_position_from_frames(0.77);
    const std::vector<float> output = read(noise, start, step, 99);
    for (int channel = 0; channel < channels; ++channel)
    {
        std::vector<float> alone(99);
        interpolate(test::channelOf(noise.samples, channel, channels).data(), 1, start, step, alone.data(), 99);
        // Not compared exactly, because the order of the additions depends on the number of
        // channels, and so do the rounding errors.
        EXPECT_LT(test::largestDifference(test::channelOf(output, channel, channels), alone), 1e-6);
    }
}

TEST_P(Interpolation, TheResultDoesNotDependOnTheNumberOfCalls)
{
    const uint64_t step = velmo_position_from_frames(1.0594631);
    std::vector<float> pieces;
    // The lengths 1 to 20 add up to 210 frames. They include each remainder of a division by four,
    // the number of frames that the AVX2 code calculates at once.
    for (uint32_t frames = 1; frames <= 20; ++frames)
    {
        // The division comes first and gives the number of finished frames. Positions are
        // integers, so each piece starts exactly where the previous one ended.
        const std::vector<float> piece = read(noise, start + pieces.size() / channels * step, step, frames);
        pieces.insert(pieces.end(), piece.begin(), piece.end());
    }
    EXPECT_EQ(pieces, read(noise, start, step, pieces.size() / channels));
}

// One and two channels have their own code in both functions. Five channels stand for the general
// loop.
INSTANTIATE_TEST_SUITE_P(, Interpolation,
                         testing::Combine(testing::Values(velmo_interpolate, velmo_interpolate_portable),
                                          testing::Values(1, 2, 5)));

} // namespace
