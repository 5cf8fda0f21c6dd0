// What an effect bus puts into the renderer's chain.

#pragma once

#include "QvBackend/Processing/Rendering/FXBase.h"

#include <juce_dsp/juce_dsp.h>

#include <mutex>

namespace Sampler
{

class QvMicFxModel;

/// The bus's setters call it on the message thread while the host may prepare it on another.
class QvMicEffect : public FXBase
{
public:
    explicit QvMicEffect(const QvMicFxModel& owner) : bus(owner) {}

    /// Builds a fresh convolution, or drops the one there is.
    void setConvolutionEnabled(bool enabled);
    bool hasConvolution() const;
    void setVolume(float decibels);

    void prepareToPlay(double sampleRate, int blockLength, int channelCount) override;
    /// Changes a stereo block in place, unless the bus's type is none. It never waits: while the effect is being
    /// changed the block passes as it is.
    void processAudio(juce::dsp::AudioBlock<float>& block) override;

    /// Of the last block.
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
