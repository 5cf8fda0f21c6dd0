// Gives the models access to the audio devices. In the stand-alone player, the juce::JUCEApplication implements this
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

    /// May return null. The caller doesn't own the result.
    virtual juce::AudioDeviceManager* getAudioDeviceManager() = 0;
};

} // namespace Sampler
