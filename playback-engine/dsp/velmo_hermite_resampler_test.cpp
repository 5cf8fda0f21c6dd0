/*
 * Tests the resampler as a caller would use it: resample() estimates the input for each block,
 * passes exactly that much and moves on. The tests then measure pitch, level and damping, or
 * compare whole outputs bit by bit. They also cover gradual ratio changes and failed
 * initialisation.
 */
#include "dsp/velmo_hermite_resampler.h"

#include "support/Measure.h"
#include "support/Tones.h"
#include "testing/CountingMemory.h"

#include <gtest/gtest.h>

#include <numbers>
#include <vector>

namespace
{

// By default, the whole output is one block and the ratio stays the same. The defaults refer to
// earlier members, so the order matters.
struct Conversion
{
    double ratio;
    uint32_t outputFrames;
    uint32_t blockFrames = outputFrames;
    double laterRatio = ratio;
    uint32_t transitionFrames = 0;
};

// The audio must be long enough, because the end of the input isn't checked. For 100 output frames
// at ratio 1/256, 1 + 99 * 256 = 25345 input frames are read.
std::vector<float> resample(const test::Audio& audio, const Conversion& conversion)
{
    test::CountingMemory memory;
    velmo_hermite_resampler resampler;
    EXPECT_EQ(velmo_hermite_resampler_initialize(&resampler, audio.channels, memory.table(), conversion.ratio,
                                                 audio.sampleRate),
              velmo_success);
    // With the defaults, this sets the same ratio again without a transition, which changes
    // nothing.
    EXPECT_EQ(velmo_hermite_resampler_set_ratio(&resampler, conversion.laterRatio, conversion.transitionFrames),
              velmo_success);

    std::vector<float> output(conversion.outputFrames * audio.channels);
    const float* input = audio.samples.data();
    for (uint32_t done = 0; done < conversion.outputFrames; done += conversion.blockFrames)
    {
        const uint32_t frames = std::min(conversion.blockFrames, conversion.outputFrames - done);
        const uint32_t needed = velmo_hermite_resampler_estimate_input_frames(&resampler, frames);
        const velmo_resampler_transfer transfer{input, &output[done * audio.channels], needed, frames};
        velmo_hermite_resampler_process_samples(&resampler, &transfer);
        input += needed * audio.channels;
    }
    velmo_hermite_resampler_destroy(&resampler);
    return output;
}

TEST(Resampler, AToneKeepsItsPitchAndLevel)
{
    for (const double rate : {22050.0, 44100.0, 48000.0, 192000.0})
    {
        const std::vector<float> output = resample(test::sine({.frequency = 1000}), {rate / 44100, 9000, 512});
        // Skips the start, where the delay and the filter still have an effect. The delay of eight
        // input frames is about 35 output frames at 192000 Hz.
        const test::Signal settled = test::Signal(output).subspan(200);
        EXPECT_NEAR(test::cents(test::pitch(settled, rate), 1000), 0, 0.1) << rate;
        EXPECT_NEAR(test::amplitudeAt(settled, 1000, rate), 0.5, 0.002) << rate;
    }
}

TEST(Resampler, FrequenciesAboveTheNewRateAreDamped)
{
    // The new rate can only represent tones up to 4000 Hz. Without the low-pass filter, this one
    // would appear at 16000 - 15000 = 1000 Hz.
    const std::vector<float> output = resample(test::sine({.frequency = 15000}), {8000.0 / 44100, 2000});
    EXPECT_LT(test::decibels(test::peak(test::Signal(output).subspan(100)) / 0.5), -25);
}

TEST(Resampler, TheBlockSizeDoesNotChangeTheOutput)
{
    // The cases include both limits of the ratio. In the last one, the transition of 1000 frames
    // ends inside a block of 7 or 333 frames.
    const test::Audio noise = test::noise({.channels = 2});
    const Conversion conversions[] = {{48000.0 / 44100, 3000},
                                      {1.0 / 256, 100},
                                      {256, 3000},
                                      {.ratio = 2, .outputFrames = 3000, .laterRatio = 0.3, .transitionFrames = 1000}};
    for (Conversion conversion : conversions)
    {
        const std::vector<float> whole = resample(noise, conversion);
        for (const uint32_t blockFrames : {1, 7, 333})
        {
            conversion.blockFrames = blockFrames;
            EXPECT_EQ(resample(noise, conversion), whole) << conversion.ratio << " in blocks of " << blockFrames;
        }
    }
}

TEST(Resampler, ATransitionGlidesToTheNewRatio)
{
    const std::vector<float> output =
        resample(test::sine({.frequency = 500}),
                 {.ratio = 1, .outputFrames = 8000, .laterRatio = 0.5, .transitionFrames = 4000});
    // These frames are centred on frame 2000, halfway through the transition. There the step is
    // 1.5, so 500 Hz becomes 750 Hz.
    EXPECT_NEAR(test::pitch(test::Signal(output).subspan(1800, 400), 44100), 750, 10);
    EXPECT_NEAR(test::pitch(test::Signal(output).subspan(4000), 44100), 1000, 0.1);
    // The steepest step of a 1000 Hz sine with amplitude 0.5 is about 0.071. A click during the
    // transition would exceed this.
    EXPECT_LT(test::largestStep(output), 1.01 * 0.5 * 2 * std::numbers::pi * 1000 / 44100);
}

TEST(Resampler, AFailedInitialisationLeaksNoMemory)
{
    velmo_hermite_resampler resampler;
    test::failEachAllocation(
        [&](test::CountingMemory& memory)
        {
            // The ratio 0 is refused before anything is allocated, so the structure can be
            // initialised again without destroying it.
            EXPECT_EQ(velmo_hermite_resampler_initialize(&resampler, 2, memory.table(), 0, 44100),
                      velmo_error_invalidinput);
            const velmo_result result = velmo_hermite_resampler_initialize(&resampler, 2, memory.table(), 2, 44100);
            EXPECT_EQ(result, memory.hasFailed() ? velmo_error_outofmemory : velmo_success);
            if (result == velmo_success)
                velmo_hermite_resampler_destroy(&resampler);
        });
}

} // namespace
