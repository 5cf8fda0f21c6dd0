#include "QvBackend/Devices/MidiInputSwitch.h"

#include <juce_audio_devices/juce_audio_devices.h>

#include <unistd.h>

namespace Sampler
{

std::vector<MidiInputSwitch> findMidiInputs(juce::AudioDeviceManager& manager)
{
    // Without this device file, each request for MIDI inputs would make ALSA print an error.
    if (access("/dev/snd/seq", R_OK | W_OK) != 0)
        return {};

    // Identify the inputs by their identifiers, because several inputs can have the same name.
    std::vector<MidiInputSwitch> inputs;
    for (const auto& device : juce::MidiInput::getAvailableDevices())
        inputs.push_back({device.name.toStdString(),
                          [&manager, id = device.identifier] { return manager.isMidiInputDeviceEnabled(id); },
                          [&manager, id = device.identifier](bool on) { manager.setMidiInputDeviceEnabled(id, on); },
                          device.identifier.toStdString()});
    return inputs;
}

} // namespace Sampler
