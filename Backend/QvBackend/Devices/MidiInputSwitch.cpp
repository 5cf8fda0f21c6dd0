#include "QvBackend/Devices/MidiInputSwitch.h"

#include <juce_audio_devices/juce_audio_devices.h>

#include <unistd.h>

namespace Sampler
{

std::vector<MidiInputSwitch> findMidiInputs(juce::AudioDeviceManager& manager)
{
    // Where this is missing, ALSA prints an error each time that it is asked.
    if (access("/dev/snd/seq", R_OK | W_OK) != 0)
        return {};

    // By identifier: the list numbers equal names, and the manager doesn't know an input by such a name.
    std::vector<MidiInputSwitch> inputs;
    for (const auto& device : juce::MidiInput::getAvailableDevices())
        inputs.push_back({device.name.toStdString(),
                          [&manager, id = device.identifier] { return manager.isMidiInputDeviceEnabled(id); },
                          [&manager, id = device.identifier](bool on) { manager.setMidiInputDeviceEnabled(id, on); },
                          device.identifier.toStdString()});
    return inputs;
}

} // namespace Sampler
