#include "SamplerAudioProcessor.h"

#include "Backend/SamplerModel.h"
#include "QvBackend/QvBackendConstants.h"

namespace Sampler
{

SamplerAudioProcessor::SamplerAudioProcessor()
    : AudioProcessor(
          []
          {
              BusesProperties buses;
              for (int bus = 0; bus < outputBusCount; ++bus)
                  buses.addBus(false, juce::String(2 * bus + 1) + "/" + juce::String(2 * bus + 2),
                               juce::AudioChannelSet::stereo());
              return buses;
          }())
{
}

const juce::String SamplerAudioProcessor::getName() const
{
    return QvBackendConstants::Version::ProductTitle;
}

void SamplerAudioProcessor::getStateInformation(juce::MemoryBlock& destination)
{
    const juce::MessageManagerLock messageThreadLock;
    const auto text = getSamplerModel().serialize();
    destination.append(text.data(), text.size());
}

void SamplerAudioProcessor::setStateInformation(const void* data, int size)
{
    const juce::MessageManagerLock messageThreadLock;
    getSamplerModel().deserialize(size > 0 ? std::string(static_cast<const char*>(data), size) : std::string());
}

} // namespace Sampler
