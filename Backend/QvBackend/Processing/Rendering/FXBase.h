// The base class for effects that can be attached to a RendererModel. The renderer prepares the effects, but doesn't
// call processAudio(). So they don't change the sound: the mixer only shows their settings.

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

    /// The renderer sets the size of this buffer.
    juce::AudioBuffer<float> fxBuffer;
    bool fxBypassed = false;
    bool fxSolo = false;
    int fxLeftChannel = 0;
    int fxRightChannel = 1;
};

} // namespace Sampler
