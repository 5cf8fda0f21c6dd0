#include "QvBackend/Microphone/QvMicFxModel.h"

#include "ExtendedEngine.h"
#include "QvBackend/Microphone/QvMicEffect.h"

#include <gtest/gtest.h>

namespace Sampler
{

namespace
{

class EffectBuses : public testing::Test
{
protected:
    /// Processes a stereo frame that contains 1 in both channels, and returns the result.
    std::array<float, 2> processFrame()
    {
        std::array frame{1.0f, 1.0f};
        float* const channels[]{&frame[0], &frame[1]};
        juce::dsp::AudioBlock<float> block(channels, 2, 1);
        bus.getEffect().processAudio(block);
        return frame;
    }

    ExtendedEngine engine;
    QvMicFxModel bus{nullptr, nullptr, engine};
};

} // namespace

TEST_F(EffectBuses, AnUnknownTypeNameIsIgnored)
{
    bus.setFxType("chorus");
    bus.setFxType("Convolution");
    EXPECT_EQ(bus.fxType.get(), QvMicFxModel::FXType::chorus);
    EXPECT_EQ(bus.getFxTypeName(), "chorus");
    EXPECT_EQ(QvMicFxModel::getFXTypeByString("Convolution"), QvMicFxModel::FXType::none);

    bus.fxType.set(static_cast<QvMicFxModel::FXType>(6));
    EXPECT_EQ(bus.getFxTypeName(), "none");
}

TEST_F(EffectBuses, OnlyAConvolutionTakesAnImpulseResponse)
{
    bus.setFxType("convolution");
    bus.convolutionLoadedIRIndex.set(2);
    bus.setFxType("delay");
    bus.convolutionLoadedIRIndex.set(3);
    EXPECT_EQ(bus.convolutionLoadedIRIndex.get(), 2);
}

TEST_F(EffectBuses, VolumeAndBalanceApplyUnlessTheTypeIsNone)
{
    bus.getEffect().prepareToPlay(48000.0, 1, 2);
    bus.volume.set(6.0f);
    bus.balance.set(50.0f);
    EXPECT_EQ(processFrame(), (std::array{1.0f, 1.0f}));

    bus.setFxType("delay");
    const auto [left, right] = processFrame();
    EXPECT_NEAR(left, 1.995f, 0.001f);
    EXPECT_NEAR(right, 0.998f, 0.001f);
    EXPECT_NEAR(bus.getAmplitudeEnvelope(), 1.496, 0.001);

    bus.bypassed.set(true);
    EXPECT_EQ(bus.getAmplitudeEnvelope(), 0.0);
    bus.volume.set(-100.0f);
    EXPECT_EQ(processFrame(), (std::array{0.0f, 0.0f}));
}

} // namespace Sampler
