#include "PluginFactory.h"

#include "QvSamplerAudioProcessor.h"

/// The caller owns the new instance.
juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    auto* processor = new Sampler::QvSamplerAudioProcessor();
    if (Sampler::onPluginCreated)
        Sampler::onPluginCreated(*processor);
    return processor;
}
