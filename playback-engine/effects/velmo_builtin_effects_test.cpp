/*
 * Runs the built-in effects through their function tables and compares the returned samples,
 * levels and parameter values with expected ones. A wrapper owns an instance, feeds it audio in
 * blocks and measures its gain with test tones. One group of tests runs for each effect in the
 * list and checks the rules that they share. The remaining tests compare single effects with
 * numbers that follow from their settings.
 */
#include "effects/velmo_builtin_effects.h"

#include "support/AllocationCounter.h"
#include "support/Measure.h"
#include "support/Tones.h"
#include "testing/CountingMemory.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

namespace
{

using Samples = std::vector<float>;

class Effect
{
public:
    // The sample rate and the channel count must be supported. Otherwise, `create_instance`
    // returns null, and the other methods would pass this on to the effect.
    explicit Effect(const velmo_custom_effect& functions, int channelCount = 1, int sampleRate = 44100)
        : table(functions),
          channels(channelCount),
          rate(sampleRate),
          instance(table.create_instance(1, rate, channels, memory.table(), nullptr))
    {
    }
    ~Effect() { table.free_instance(instance, memory.table(), nullptr); }

    bool set(uint8_t index, velmo_effect_parameter value)
    {
        return table.set_parameter(instance, index, value, nullptr);
    }

    /// Sets several parameters, beginning with parameter `first`. Converts each value to the type of its parameter.
    void setAll(std::initializer_list<double> values, uint8_t first = 0)
    {
        for (const double value : values)
        {
            const bool isDouble = table.info.get_parameter_type(first) == velmo_parameter_type_double;
            // A failed assertion only leaves this method, and the calling test continues. For an
            // option, the number is converted to an integer.
            ASSERT_TRUE(set(first++, isDouble ? velmo_double_parameter(value) : velmo_int32_parameter(value)));
        }
    }

    double get(uint8_t index)
    {
        velmo_effect_parameter value{};
        EXPECT_TRUE(table.get_parameter(instance, index, &value, nullptr));
        return value.type == velmo_parameter_type_double ? value.value.as_double : value.value.as_int32;
    }

    void reset() { table.reset_processing_state(instance, nullptr); }

    // The table takes the number of frames as a 16-bit integer, so one call can process at most
    // 65535 frames. Longer audio must go through `run`.
    void process(const float* input, const float* sideChain, size_t frames, float* output)
    {
        const float* inputs[velmo_max_effect_inputs] = {input, sideChain};
        // Processing must not allocate memory, because this could block the audio thread.
        const test::AllocationCounter counter;
        table.process(instance, inputs, frames, output, nullptr);
        EXPECT_EQ(counter.allocations(), 0u);
    }

    /// Processes the samples in blocks of `spanFrames` frames, and returns the result. The effect gets the same buffer
    /// as input and output.
    Samples run(Samples samples, size_t spanFrames = 512)
    {
        // `first` counts samples, not frames: with two channels and 512 frames, it moves by 1024.
        // The last block may be shorter. The side chain gets the same samples as the input.
        for (size_t first = 0; first < samples.size(); first += spanFrames * channels)
            process(&samples[first], &samples[first], std::min(spanFrames, (samples.size() - first) / channels),
                    &samples[first]);
        return samples;
    }

    /// Returns the gain at this frequency in decibels. Only measures the end of the test tone, when the effect has
    /// settled.
    double gainAt(double frequency, double amplitude = 0.5)
    {
        // Removes what an earlier tone has left in the filters or delays.
        reset();
        const Samples output = run(
            test::sine({.frequency = frequency, .seconds = 0.4, .amplitude = amplitude, .sampleRate = rate}).samples);
        // A fifth of the rate is 0.2 seconds, the second half of the tone.
        return test::decibels(test::amplitudeAt(test::Signal(output).last(rate / 5), frequency, rate) / amplitude);
    }

private:
    // The order of these members matters. They are initialized from top to bottom, and creating
    // the instance uses all the others.
    test::CountingMemory memory;
    const velmo_custom_effect& table;
    int channels;
    int rate;
    void* instance;
};

struct EveryEffect : testing::TestWithParam<const velmo_custom_effect*>
{
    std::pair<double, double> rangeOf(uint8_t index) const
    {
        double minimum = 0, maximum = 0;
        table.info.get_double_parameter_range(index, &minimum, &maximum);
        return {minimum, maximum};
    }

    void setAllTo(Effect& effect, double shareOfRange) const
    {
        // A share of 0.1 sets the compressor threshold, which ranges from -80 to 0 dB, to -72 dB.
        for (uint8_t index = 0; index < table.info.parameter_count; ++index)
            effect.setAll({std::lerp(rangeOf(index).first, rangeOf(index).second, shareOfRange)}, index);
    }

    const velmo_custom_effect& table = *GetParam();
};

TEST_P(EveryEffect, ManyShortBlocksInPlaceGiveTheSameResultAsOneCall)
{
    for (const int channels : {1, 2, 3, 16})
    {
        Effect effect(table, channels, 8000);
        setAllTo(effect, 0.1);
        const test::Audio input = test::noise({.seconds = 0.25, .channels = channels, .sampleRate = 8000});
        // The first call writes to a separate buffer, while `run` below works in place. Its 2000
        // frames don't divide evenly by 7, so the last block has only 5.
        Samples whole(input.samples.size());
        effect.process(input.samples.data(), input.samples.data(), input.frames(), whole.data());
        // Without this check, two silent results would also count as equal.
        EXPECT_GT(test::peak(whole), 0);

        // The comparison only works if the reset clears all state from the first call.
        effect.reset();
        EXPECT_EQ(effect.run(input.samples, 7), whole) << channels << " channels";
    }
}

TEST_P(EveryEffect, TheOutputStaysFiniteAtTheLimitsOfTheParameters)
{
    for (const int rate : {8000, 192000})
    {
        Effect effect(table, 2, rate);
        const Samples input = test::noise({.seconds = 0.2, .channels = 2, .sampleRate = rate}).samples;
        // There is no reset between these settings, so each one has to cope with the state that
        // the previous one left.
        for (const double share : {0.0, 0.133, 1.0, 0.001})
        {
            setAllTo(effect, share);
            EXPECT_TRUE(std::ranges::all_of(effect.run(input), [](float sample) { return std::isfinite(sample); }))
                << rate << " Hz, " << share;
        }
    }
}

TEST_P(EveryEffect, RecoversFromSamplesThatAreNotFinite)
{
    Effect effect(table, 1, 8000);
    setAllTo(effect, 0.1);
    // The compressor, for example, recovers because NaN never replaces the peak in its search, and
    // an infinite peak asks for no reduction.
    effect.run({NAN, INFINITY, -INFINITY});
    const Samples output = effect.run(test::noise({.sampleRate = 8000}).samples);
    // `isnormal` refuses zero as well as infinity and NaN, so an effect that falls silent for good
    // fails too.
    EXPECT_TRUE(std::isnormal(test::rms(test::Signal(output).last(4000))));
}

TEST_P(EveryEffect, RefusesInvalidValuesAndLimitsValuesOutsideTheRange)
{
    Effect effect(table);
    EXPECT_FALSE(effect.set(table.info.parameter_count, velmo_double_parameter(0)));
    for (uint8_t index = 0; index < table.info.parameter_count; ++index)
    {
        const double initial = effect.get(index);
        EXPECT_FALSE(effect.set(index, velmo_double_parameter(NAN)));
        EXPECT_FALSE(effect.set(index, velmo_double_parameter(INFINITY)));
        // The parameters are either doubles or 32-bit integers, so a boolean always has the wrong
        // type.
        EXPECT_FALSE(effect.set(index, velmo_bool_parameter(true)));
        EXPECT_EQ(effect.get(index), initial);
        // Values that are too large are accepted and limited. The ratio of the compressor becomes
        // 1000, for example.
        effect.setAll({1e6}, index);
        EXPECT_EQ(effect.get(index), rangeOf(index).second);
    }
}

TEST_P(EveryEffect, AFailedCreationLeaksNothing)
{
    test::failEachAllocation(
        [this](test::CountingMemory& memory)
        {
            void* instance = table.create_instance(1, 48000, 2, memory.table(), nullptr);
            // After a failure there is no instance to free, so `create_instance` itself must have
            // returned all the memory that it got.
            EXPECT_EQ(instance == nullptr, memory.hasFailed());
            if (instance)
                table.free_instance(instance, memory.table(), nullptr);
        });
}

INSTANTIATE_TEST_SUITE_P(, EveryEffect, testing::ValuesIn(velmo_builtin_effects),
                         [](const auto& test)
                         {
                             const std::string name = test.param->info.name;
                             // Test names can't contain a slash, so "Compressor/Limiter" becomes
                             // "Compressor". A name without a slash stays whole.
                             return name.substr(0, name.find('/'));
                         });

TEST(BuiltinEffects, ReportTheirNamesInputsAndParameters)
{
    std::string summary;
    for (const velmo_custom_effect* effect : velmo_builtin_effects)
        summary += effect->info.name + (" " + std::to_string(effect->info.parameter_count)) + " " +
                   std::to_string(effect->info.input_count) + "; ";
    EXPECT_EQ(summary, "Volume 1 1; Reverb 4 1; Compressor/Limiter 5 2; Balance 1 1; Filter 4 1; Equalizer 30 1; ");

    char text[velmo_name_capacity];
    // Each of the ten bands has three parameters, so 29 is the last index: 9 * 3 + 2.
    velmo_equalizer_effect.info.get_parameter_descriptive_name(29, text);
    EXPECT_STREQ(text, "Band 10 bandwidth");
    // 30 is the first invalid index. The buffer still holds the previous name, so this also shows
    // that an empty text is written.
    velmo_equalizer_effect.info.get_parameter_value_unit_label(30, text);
    EXPECT_STREQ(text, "");
    velmo_filter_effect.info.get_int32_option_parameter_descriptive_name(0, 1, text);
    EXPECT_STREQ(text, "High pass");
}

TEST(VolumeEffect, IsTransparentUntilSet)
{
    Effect volume(velmo_volume_effect);
    EXPECT_EQ(volume.run({0.5f, -0.3f}), (Samples{0.5f, -0.3f}));
    volume.setAll({-6});
    // 0.5 * 10^(-6 / 20) is about 0.25059.
    EXPECT_NEAR(volume.run({0.5f})[0], 0.25059, 1e-5);
}

TEST(BalanceEffect, TurnsDownTheOtherSide)
{
    Effect balance(velmo_balance_effect, 3);
    balance.setAll({50});
    // At 50, the left gain is 1 - 0.5, and the right gain is limited to 1. The third channel must
    // stay unchanged.
    EXPECT_EQ(balance.run({1, 1, 1}), (Samples{0.5, 1, 1}));
    balance.setAll({-100});
    EXPECT_EQ(balance.run({1, 1, 1}), (Samples{1, 0, 1}));
}

TEST(FilterEffect, EachTypeHasTheExpectedFrequencyResponse)
{
    // With a `q` of 0.7071, the gain at 1000 Hz is 20 * log10(0.7071), about -3 dB. A `slope` of 1
    // doubles this to -6 dB.
    const struct
    {
        double type, q, slope, frequency, decibels;
    } cases[] = {{0, 0.7071, 0, 100, 0},   {0, 0.7071, 0, 1000, -3}, {0, 4, 0, 1000, 12},
                 {0, 0.7071, 1, 1000, -6}, {1, 0.7071, 0, 100, -40}, {1, 0.7071, 1, 250, -48.3},
                 {1, 0.7071, 0, 10000, 0}, {2, 2, 0, 1000, 0},       {2, 2, 0, 100, -26},
                 {3, 2, 0, 100, 0},        {3, 2, 0, 900, -8.2}};
    Effect filter(velmo_filter_effect);
    for (const auto& [type, q, slope, frequency, decibels] : cases)
    {
        filter.setAll({type, 1000, q, slope});
        EXPECT_NEAR(filter.gainAt(frequency), decibels, 0.15) << "type " << type << " at " << frequency << " Hz";
    }
}

TEST(EqualizerEffect, ABandHasItsGainAtTheCentreAndHalfOfItAtTheEdges)
{
    for (const int rate : {44100, 96000})
    {
        Effect equalizer(velmo_equalizer_effect, 1, rate);
        // Index 27 is the start of band 10. Its width of two octaves reaches from 500 to 2000 Hz,
        // where half of the -12 dB remains.
        equalizer.setAll({1000, -12, 2}, 27);
        EXPECT_NEAR(equalizer.gainAt(1000), -12, 0.05);
        EXPECT_NEAR(equalizer.gainAt(500), -6, 0.05);
        EXPECT_NEAR(equalizer.gainAt(2000), -6, 0.05);
        equalizer.setAll({1000, 5, 1}, 3);
        // The gains of overlapping bands add up in decibels: -12 + 5 = -7.
        EXPECT_NEAR(equalizer.gainAt(1000), -7, 0.05);
    }
}

TEST(EqualizerEffect, BandsAtZeroHertzOrAboveTheNyquistFrequencyChangeNothing)
{
    Effect equalizer(velmo_equalizer_effect, 1, 8000);
    // At 8000 Hz, the Nyquist frequency is 4000 Hz, so the second band at 5000 Hz is above it.
    equalizer.setAll({0, 12, 1, 5000, -24, 4});
    const Samples noise = test::noise({.seconds = 0.01}).samples;
    EXPECT_EQ(equalizer.run(noise), noise);
}

TEST(CompressorEffect, FollowsItsCurve)
{
    Effect compressor(velmo_compressor_effect);
    compressor.setAll({-20, 4, 5, 200, 3});
    EXPECT_NEAR(compressor.gainAt(1000, 0.05), 3, 0.01);
    // An amplitude of 1 is 20 dB above the threshold. A ratio of 4 removes three quarters of this,
    // 15 dB. The quiet tone above stays below the threshold and only gets the makeup gain.
    EXPECT_NEAR(compressor.gainAt(1000, 1.0), 3 - 15, 0.2);

    compressor.setAll({-20, 1000, 0, 50, 0});
    compressor.reset();
    // With this ratio, a peak of 1 is reduced by 19.98 dB to about 0.1002, slightly above the
    // threshold of 0.1.
    EXPECT_LT(test::peak(compressor.run(test::noise({.seconds = 0.1}).samples)), 0.1005);
}

TEST(CompressorEffect, TheSideChainDucksTheSignalWithAttackAndRelease)
{
    Effect compressor(velmo_compressor_effect, 1, 10000);
    compressor.setAll({-20, 2, 1, 100, 0});
    const Samples quiet(3000, 0.01f);
    Samples samples(3000, 0.0f);
    std::fill_n(samples.begin(), 1000, 1.0f);
    // The output overwrites the side chain. This works because the effect reads each side chain
    // frame before it writes the same frame.
    compressor.process(quiet.data(), samples.data(), samples.size(), samples.data());
    // The full reduction is 20 * (1 - 1 / 2) = 10 dB. The attack takes 10 frames at this rate,
    // after which 10 * (1 - 1 / e), about 6.3 dB, is reached.
    EXPECT_NEAR(test::decibels(samples[9] / 0.01), -6.3, 0.1);
    EXPECT_NEAR(test::decibels(samples[999] / 0.01), -10, 0.01);
    // 1000 frames after the loud part, one release time has passed, and 10 / e, about 3.7 dB, is
    // left.
    EXPECT_NEAR(test::decibels(samples[1999] / 0.01), -3.7, 0.1);
}

TEST(ReverbEffect, FallsBy60DecibelsInItsDecayTimeAndThenEnds)
{
    constexpr int rate = 8000;
    Effect reverb(velmo_reverb_effect, 2, rate);
    reverb.setAll({1, 30000, 0, 0});
    Samples impulse(2 * 6 * rate);
    impulse[0] = 1;
    const Samples output = reverb.run(impulse);
    EXPECT_EQ(output[0], 1);
    // Only the left channel got the impulse, but the reverb must reach the two channels
    // differently.
    EXPECT_NE(test::channelOf(output, 0, 2)[rate / 2], test::channelOf(output, 1, 2)[rate / 2]);

    // Measures 4000 interleaved samples, which are 2000 frames or a quarter of a second.
    const auto levelAt = [&](double seconds)
    { return test::decibels(test::rms(test::Signal(output).subspan(2 * seconds * rate, rate / 2))); };
    EXPECT_NEAR(levelAt(1.5) - levelAt(0.5), -60, 2);
    // The last half second must be exactly zero, so the tail has to end and not just become very
    // quiet.
    EXPECT_EQ(test::peak(test::Signal(output).last(rate)), 0);
}

} // namespace
