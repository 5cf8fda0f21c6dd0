// Gives the models access to the audio devices. The application object of the stand-alone application implements this
// interface.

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

    /// The application object owns the result.
    virtual juce::AudioDeviceManager* getAudioDeviceManager() = 0;
};

} // namespace Sampler
