#include "Standalone/MidiInputKeys.h"

#include "QvBackend/Processing/Midi/WheelsAtRest.h"

namespace Sampler
{
namespace
{

constexpr int pitchWheelStatus = 0xe0;

} // namespace

void MidiInputKeys::follow(const juce::String& input, const juce::MidiMessage& message)
{
    constexpr int sustain = 64, sostenuto = 66;
    const int channel = message.getChannel() - 1;
    Held held;
    bool isDown;
    if (message.isNoteOnOrOff())
    {
        held = {0x80 | channel, message.getNoteNumber()};
        isDown = message.isNoteOn();
    }
    else if (message.isControllerOfType(sustain) || message.isControllerOfType(sostenuto))
    {
        held = {0xb0 | channel, message.getControllerNumber()};
        isDown = message.getControllerValue() > 0;
    }
    else if (message.isPitchWheel())
    {
        held = {pitchWheelStatus | channel, pitchWheelAtRest & 0x7f};
        isDown = message.getPitchWheelValue() != pitchWheelAtRest;
    }
    else
        return;

    const juce::ScopedLock guard(lock);
    if (isDown)
        heldByInput[input].insert(held);
    else
        heldByInput[input].erase(held);
}

std::vector<juce::MidiMessage> MidiInputKeys::releaseMissing(const std::function<bool(const juce::String&)>& isThere)
{
    std::vector<juce::MidiMessage> releases;
    const juce::ScopedLock guard(lock);
    std::erase_if(heldByInput,
                  [&](const auto& entry)
                  {
                      const auto& [input, held] = entry;
                      if (isThere(input))
                          return false;
                      for (const auto& [status, number] : held)
                          releases.emplace_back(status, number, status >= pitchWheelStatus ? pitchWheelAtRest >> 7 : 0);
                      return true;
                  });
    return releases;
}

} // namespace Sampler
