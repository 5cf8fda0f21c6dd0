// Shows the number of voices and the memory that the player uses.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvVoicesRam : public juce::Component
{
public:
    QvVoicesRam() : Component("VoicesRam") {}

    /// Shows the number of voices in orange. While `isBypassing` is true, each call makes the colour a little whiter.
    /// After nine calls, the number is white.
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
