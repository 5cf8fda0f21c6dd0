// The base of the effects in the renderer's chain. The renderer prepares them, and passes no audio through them.

#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

namespace juce::dsp
{
template <typename SampleType>
class AudioBlock;
}

namespace Sampler
{

class FXBase
{
public:
    virtual ~FXBase() = default;

    virtual void prepareToPlay(double /*sampleRate*/, int /*blockLength*/, int /*channelCount*/) {}
    virtual void processAudio(juce::dsp::AudioBlock<float>& /*block*/) {}

    /// Sized by the renderer.
    juce::AudioBuffer<float> fxBuffer;
    bool fxBypassed = false;
    bool fxSolo = false;
    int fxLeftChannel = 0;
    int fxRightChannel = 1;
};

} // namespace Sampler
