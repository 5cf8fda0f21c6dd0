// What the stand-alone application's application object offers to the models.

#pragma once

namespace juce
{
class AudioDeviceManager;
}

namespace Sampler
{

class IAudioDeviceManagerHolder
{
public:
    virtual ~IAudioDeviceManagerHolder() = default;

    /// Not owned by the caller.
    virtual juce::AudioDeviceManager* getAudioDeviceManager() = 0;
};

} // namespace Sampler
