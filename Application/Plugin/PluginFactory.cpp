#include "PluginFactory.h"

#include "QvSamplerAudioProcessor.h"

/// The caller owns the new instance.
juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    auto* processor = new Sampler::QvSamplerAudioProcessor();
    if (const auto frames = std::exchange(Sampler::blockLengthOfNextPlugin, std::nullopt))
        processor->limitPreparedBlockLength(*frames);
    return processor;
}
