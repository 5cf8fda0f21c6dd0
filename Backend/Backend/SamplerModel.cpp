/*
 * Gets the device manager from the running JUCE application, if that offers one.
 */
#include "Backend/SamplerModel.h"

#include "Backend/IAudioDeviceManagerHolder.h"

#include <juce_events/juce_events.h>

namespace Sampler
{

juce::AudioDeviceManager* SamplerModel::getAudioDeviceManager() const
{
    if (!runAsStandalone)
        return nullptr;
    // The cast gives null if no application exists or if it doesn't implement the interface.
    auto* const holder = dynamic_cast<IAudioDeviceManagerHolder*>(juce::JUCEApplicationBase::getInstance());
    return holder != nullptr ? holder->getAudioDeviceManager() : nullptr;
}

} // namespace Sampler
