// The number of voices and the memory in use.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvVoicesRam : public juce::Component
{
public:
    QvVoicesRam() : Component("VoicesRam") {}

    /// The count is orange while the renderer works, and fades to white over nine calls once it is bypassed.
    void setVoices(std::uint32_t count, bool isBypassing);
    void setRam(std::uint64_t bytes, bool warning);
    std::uint32_t getVoiceCount() const { return voiceCount; }
    const juce::String& getMemoryText() const { return memoryText; }

    void paint(juce::Graphics& graphics) override;

private:
    std::uint32_t voiceCount = 0;
    int activityInTenths = 0;
    juce::String memoryText;
    bool memoryWarning = false;
};

} // namespace Sampler
