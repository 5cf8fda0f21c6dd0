#include "QvBackend/Microphone/QvMicEffect.h"

#include "QvBackend/Microphone/QvMicFxModel.h"

#include <numeric>

namespace Sampler
{

void QvMicEffect::setConvolutionEnabled(bool enabled)
{
    const std::lock_guard lock(mutex);
    convolution = enabled ? std::make_unique<juce::dsp::Convolution>() : nullptr;
    if (convolution)
        convolution->prepare(spec);
}

bool QvMicEffect::hasConvolution() const
{
    const std::lock_guard lock(mutex);
    return convolution != nullptr;
}

void QvMicEffect::setVolume(float decibels)
{
    const std::lock_guard lock(mutex);
    gain.setGainDecibels(decibels);
}

void QvMicEffect::prepareToPlay(double sampleRate, int blockLength, int channelCount)
{
    const std::lock_guard lock(mutex);
    spec = {sampleRate, static_cast<juce::uint32>(blockLength), static_cast<juce::uint32>(channelCount)};
    gain.prepare(spec);
    gain.setGainDecibels(bus.volume.get());
    if (convolution)
    {
        convolution->reset();
        convolution->prepare(spec);
    }
}

void QvMicEffect::processAudio(juce::dsp::AudioBlock<float>& block)
{
    const std::unique_lock lock(mutex, std::try_to_lock);
    if (!lock || bus.fxType.equals(QvMicFxModel::FXType::none))
        return;

    const juce::dsp::ProcessContextReplacing<float> context(block);
    if (convolution)
        convolution->process(context);
    gain.process(context);

    const float balance = bus.balance.get() / 100.0f;
    const std::array balanceGains{std::min(1.0f, 1.0f + balance), std::min(1.0f, 1.0f - balance)};
    double sum = 0.0;
    for (std::size_t channel = 0; channel < std::min(balanceGains.size(), block.getNumChannels()); ++channel)
    {
        block.getSingleChannelBlock(channel).multiplyBy(balanceGains[channel]);
        const float* const samples = block.getChannelPointer(channel);
        sum = std::accumulate(samples, samples + block.getNumSamples(), sum);
    }
    level = std::abs(sum / static_cast<double>(block.getNumChannels()));
}

} // namespace Sampler
