#include "QvBackend/Devices/MidiInputSwitch.h"

#include <juce_audio_devices/juce_audio_devices.h>

namespace Sampler
{

std::vector<MidiInputSwitch> findMidiInputs(juce::AudioDeviceManager& manager)
{
    // By identifier: the list numbers equal names, and the manager doesn't know an input by such a name.
    std::vector<MidiInputSwitch> inputs;
    for (const auto& device : juce::MidiInput::getAvailableDevices())
        inputs.push_back({device.name.toStdString(),
                          [&manager, id = device.identifier] { return manager.isMidiInputDeviceEnabled(id); },
                          [&manager, id = device.identifier](bool on) { manager.setMidiInputDeviceEnabled(id, on); }});
    return inputs;
}

} // namespace Sampler
