#include "PluginFactory.h"

#include "QvSamplerAudioProcessor.h"

/// JUCE calls this function to create an instance of the plug-in. The caller owns the result.
juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    auto* processor = new Sampler::QvSamplerAudioProcessor();
    if (Sampler::onPluginCreated)
        Sampler::onPluginCreated(*processor);
    return processor;
}
