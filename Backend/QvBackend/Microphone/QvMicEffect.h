// The part of a QvMicFxModel that processes audio.

#pragma once

#include "QvBackend/Processing/Rendering/FXBase.h"

#include <juce_dsp/juce_dsp.h>

#include <mutex>

namespace Sampler
{

class QvMicFxModel;

/// Thread-safe. QvMicFxModel changes the effect on the message thread, and the host may call prepareToPlay() on another
/// thread at the same time.
class QvMicEffect : public FXBase
{
public:
    explicit QvMicEffect(const QvMicFxModel& owner) : bus(owner) {}

    /// Creates a new convolution, or removes the existing one.
    void setConvolutionEnabled(bool enabled);
    bool hasConvolution() const;
    void setVolume(float decibels);

    void prepareToPlay(double sampleRate, int blockLength, int channelCount) override;
    /// Applies the convolution, the volume and the balance to a stereo block. Does nothing if the type of the effect is
    /// `none`. Never waits for other threads. If one of them is changing the effect at the moment, the block stays
    /// unchanged.
    void processAudio(juce::dsp::AudioBlock<float>& block) override;

    /// Returns a rough measure of the loudness of the last processed block: the absolute value of the sum of its
    /// samples, divided by the number of channels.
    double getLevel() const { return level; }

private:
    const QvMicFxModel& bus;
    mutable std::mutex mutex;
    juce::dsp::ProcessSpec spec{48000.0, 512, 1};
    juce::dsp::Gain<float> gain;
    std::unique_ptr<juce::dsp::Convolution> convolution;
    std::atomic<double> level{0.0};
};

} // namespace Sampler
