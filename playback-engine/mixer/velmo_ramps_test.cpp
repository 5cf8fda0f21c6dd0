/*
 * Checks ramps from the outside: the tests start them on a send or an effect, render blocks, and
 * compare the audio, the reported values and the number of ramps left. The probe effect records a
 * span for each part of a block that it processes, with the number of frames and the gain. At
 * 48000 Hz, 1 ms is 48 frames. A block has 512 frames unless a test sets 480, which is 10 ms.
 */
#include "mixer/velmo_ramps.h"

#include "mixer/velmo_mixer.h"
#include "testing/ProbeEffect.h"
#include "testing/TestMixer.h"

#include <gmock/gmock.h>

#include <cmath>

namespace
{

using test::require;
using testing::ElementsAre;
using Span = test::ProbeEffect::Span;

/// Bus "a" has a test effect in slot 1, and sends its audio to "main". The bus "first" comes before "a" in the list of
/// buses. So if a test removes "first", the index of "a" changes.
struct Ramps : testing::Test
{
    Ramps()
    {
        probe.registerWith(mixer);
        mixer.addBus("first");
        mixer.addBus("a");
        require(velmo_add_effect(mixer, "a", 1, "Probe"));
    }

    // Calls the internal function, because it accepts a delay in frames. That function expects the
    // mixer lock to be held.
    velmo_result rampGain(double target, uint32_t milliseconds, uint32_t delay = 0)
    {
        return velmo_call_locked(mixer, velmo_mixer_set_effect_parameter, "a", 1, 0, velmo_double_parameter(target),
                                 milliseconds, delay, false);
    }

    // Also stores the remaining time of the ramp in `remaining`, as `sendVolume` does.
    double gain()
    {
        velmo_effect_parameter value;
        require(velmo_get_effect_parameter(mixer, "a", 1, 0, &value, &remaining));
        return value.value.as_double;
    }

    double sendVolume(const char* bus = "a")
    {
        double volume = 0;
        require(velmo_get_send_volume(mixer, bus, 9, &volume, &remaining));
        return volume;
    }

    // Declared before `mixer`, so it is destroyed after the mixer that uses its effect.
    test::ProbeEffect probe;
    test::TestMixer mixer;
    uint32_t remaining = 0;
};

TEST_F(Ramps, ASendGlidesToExactlyItsTarget)
{
    mixer.feed("first", 0.5f);
    mixer.start();
    require(velmo_set_current_frames_per_buffer(mixer, 480));
    require(velmo_set_send_volume(mixer, "first", 9, -12, 100));

    float previous = 0.5f;
    for (int block = 1; block <= 10; ++block)
    {
        const test::Rendered rendered = mixer.render();
        for (const float sample : rendered.buses.at("main"))
        {
            // The volume falls by 1.2 dB per block. If it fell in one jump, the factor would be
            // about 0.87, and the second check would fail.
            ASSERT_LE(sample, previous);
            ASSERT_GT(sample, previous * 0.97f);
            previous = sample;
        }
        EXPECT_NEAR(sendVolume("first"), -1.2 * block, 1e-9);
        EXPECT_EQ(remaining, 100u - 10 * block);
    }
    EXPECT_EQ(sendVolume("first"), -12);
    EXPECT_EQ(mixer->tweeners.size, 0u);
    // 0.5 at -12 dB is 0.5 * 10^(-12 / 20) = 0.125594.
    EXPECT_NEAR(mixer.render().level("main"), 0.125594, 1e-6);
}

TEST_F(Ramps, AnEffectProcessesABlockInPartsOnlyWhileItsRampIsRunning)
{
    mixer.feed("a", 1);
    mixer.start();
    require(rampGain(5, 1));
    const std::vector<float> output = mixer.render().buses.at("a");
    // The ramp lasts 48 frames, less than one step of 72. The first step still has the old gain 1,
    // the second has the target 5, and the other 512 - 144 = 368 frames follow in one piece.
    EXPECT_THAT(probe.spans, ElementsAre(Span{72, 1}, Span{72, 5}, Span{368, 5}));
    // An input of 1 comes out as 101 at gain 1 and as 105 at gain 5. Each frame has two samples.
    EXPECT_EQ(std::ranges::count(output, 101), 2 * 72);
    EXPECT_EQ(std::ranges::count(output, 105), 2 * (72 + 368));

    probe.spans.clear();
    mixer.render();
    EXPECT_THAT(probe.spans, ElementsAre(Span{512, 5}));
}

TEST_F(Ramps, ADelayIsProcessedTogetherWithTheFirstStepOfTheRamp)
{
    mixer.feed("a", 1);
    mixer.start();
    require(rampGain(5, 3, 512 + 144));
    mixer.render();
    mixer.render();
    // The first block lies within the delay. In the second, the last 144 frames of the delay and
    // the first step make 216 frames. The ramp has 144 frames, so its next step is halfway, at
    // gain 3. After the step with gain 5, 512 - 360 = 152 frames remain.
    EXPECT_THAT(probe.spans, ElementsAre(Span{512, 1}, Span{216, 1}, Span{72, 3}, Span{72, 5}, Span{152, 5}));
}

TEST_F(Ramps, TheParametersOfOneEffectCanHaveRampsOfDifferentLengths)
{
    require(velmo_add_effect(mixer, "a", 2, "Equalizer"));
    mixer.feed("a", 0.001f);
    mixer.start();
    // Parameters 1, 4 and 7 are the gains of three bands. Start the ramp of parameter 7 first, to check that the mixer
    // sorts the ramps by parameter. The other two ramps end at the same time.
    require(velmo_set_effect_parameter(mixer, "a", 2, 7, velmo_double_parameter(6), 1000));
    require(velmo_set_effect_parameter(mixer, "a", 2, 1, velmo_double_parameter(2), 1));
    require(velmo_set_effect_parameter(mixer, "a", 2, 4, velmo_double_parameter(4), 1));
    mixer.render();

    // The last step in the block begins at frame 7 * 72 = 504, so the long ramp has reached 6 *
    // 504 / 48000 = 0.063.
    for (const auto& [parameter, expected] : {std::pair{1, 2.0}, {4, 4.0}, {7, 6.0 * 504 / 48000}})
    {
        velmo_effect_parameter value;
        require(velmo_get_effect_parameter(mixer, "a", 2, parameter, &value, nullptr));
        EXPECT_NEAR(value.value.as_double, expected, 1e-6);
    }
    EXPECT_EQ(mixer->tweeners.size, 1u);
}

TEST_F(Ramps, RampsContinueWhileTheBusIsSilent)
{
    mixer.start();
    require(velmo_set_current_frames_per_buffer(mixer, 480));
    require(rampGain(5, 20));
    require(velmo_set_send_volume(mixer, "a", 9, -10, 20));

    mixer.render();
    // The ramps last 960 frames, so they are halfway after one block of 480, though the probe
    // effect is never called.
    EXPECT_EQ(gain(), 3);
    EXPECT_EQ(sendVolume(), -5);
    mixer.render();
    EXPECT_EQ(gain(), 5);
    EXPECT_EQ(sendVolume(), -10);
    EXPECT_EQ(mixer->tweeners.size, 0u);
    EXPECT_TRUE(probe.spans.empty());
}

TEST_F(Ramps, ANewValueReplacesTheRunningRamp)
{
    mixer.start();
    require(rampGain(5, 100));
    require(rampGain(9, 500));
    gain();
    EXPECT_EQ(remaining, 500u);
    require(velmo_set_send_volume(mixer, "a", 9, -10, 500));

    require(rampGain(2, 0));
    require(velmo_set_send_volume(mixer, "a", 9, -3, 0));
    // If an old ramp were still in the list, this render would overwrite the new values.
    mixer.render();
    EXPECT_EQ(gain(), 2);
    EXPECT_EQ(sendVolume(), -3);
}

TEST_F(Ramps, StoppingCompletesAllRampsAndNoneCanStartAfterwards)
{
    mixer.start();
    require(rampGain(5, 1000, 100));
    require(velmo_set_send_volume(mixer, "a", 9, -10, 1000));
    mixer.stop();

    EXPECT_EQ(rampGain(2, 10), velmo_error_notrunning);
    EXPECT_EQ(velmo_set_send_volume(mixer, "a", 9, 0, 10), velmo_error_notrunning);
    EXPECT_EQ(gain(), 5);
    EXPECT_EQ(sendVolume(), -10);
    EXPECT_EQ(mixer->tweeners.size, 0u);
}

TEST_F(Ramps, InvalidTargetValuesAreRefused)
{
    mixer.start();
    // Bad values must be refused at the start, because errors can't be reported once a ramp is
    // running.
    EXPECT_EQ(rampGain(NAN, 10), velmo_error_effecterror);
    EXPECT_EQ(velmo_set_effect_parameter(mixer, "a", 1, 0, velmo_int32_parameter(2), 10), velmo_error_effecterror);
}

// Delayed changes can be requested while the mixer is stopped. If their slot or bus is removed before the delay has
// passed, they never happen.
TEST_F(Ramps, DelayedChangesAreRemovedWithTheirSlotButSurviveTheRemovalOfOtherBuses)
{
    require(velmo_add_send_to_bus(mixer, "a", 5, "first", 0, 0));
    for (const auto& [bus, slot] : {std::pair{"first", 9}, {"a", 5}, {"a", 9}})
        require(velmo_call_locked(mixer, velmo_mixer_set_send_volume, bus, slot, 0, 100, false, -slot));
    require(rampGain(5, 0, 100));

    require(velmo_clear_slot(mixer, "a", 1, false));
    // Removes the delayed change of "first", and also the send in slot 5 of "a", which leads
    // there. Only the change for slot 9 of "a" is left, and its bus index has to move down by one.
    require(velmo_remove_bus(mixer, "first"));
    EXPECT_EQ(mixer->tweeners.size, 1u);
    mixer.start();
    mixer.render();
    EXPECT_EQ(sendVolume(), -9);
}

} // namespace
