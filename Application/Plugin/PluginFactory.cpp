// The entry of the plug-in.

#include "QvSamplerAudioProcessor.h"

/// The caller owns the new instance.
juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new Sampler::QvSamplerAudioProcessor();
}
