#include "Standalone/MidiInputKeeper.h"

#include <algorithm>

namespace Sampler
{

namespace
{

/// Compares the names too, because the system may give the identifier of a removed keyboard to another one.
bool isSame(const MidiInputSwitch& one, const MidiInputSwitch& other)
{
    return one.identifier == other.identifier && one.name == other.name;
}

} // namespace

MidiInputKeeper::MidiInputKeeper(juce::AudioDeviceManager& deviceManager) : manager(deviceManager)
{
    listInputs = [this](juce::AudioDeviceManager& devices)
    {
        auto inputs = findMidiInputs(devices);
        // If a program deletes its port and creates it again, ALSA disconnects the input. So give it a new identifier,
        // and look() opens it again.
        for (auto& input : inputs)
            input.identifier += "/" + std::to_string(portCounter.count(input.identifier));
        return inputs;
    };
}

void MidiInputKeeper::start(const Names& namesSwitchedOff)
{
    switchedOff = namesSwitchedOff;
    present.clear();
    look();
    // Look often enough to notice a loose cable. Even if an input was disconnected for only a moment, it has to be
    // opened again.
    startTimer(250);
}

void MidiInputKeeper::look()
{
    updateSwitchedOff();
    const auto found = listInputs(manager);
    const auto closeIfLost = [&](const Input& input)
    {
        if (std::ranges::any_of(found, [&](const auto& each) { return isSame(each, input.device); }))
            return false;
        input.device.setEnabled(false);
        return true;
    };
    // The listeners release the notes of closed inputs. Call them now. Otherwise, if an input is opened again below,
    // they wouldn't notice that it was closed.
    if (std::erase_if(present, closeIfLost) > 0)
        manager.dispatchPendingMessages();
    for (const auto& device : found)
        if (std::ranges::none_of(present, [&](const auto& each) { return isSame(each.device, device); }))
            device.setEnabled(!switchedOff.contains(device.name));

    present.clear();
    for (const auto& device : found)
        present.push_back({device, device.isEnabled()});
}

const MidiInputKeeper::Names& MidiInputKeeper::getSwitchedOff()
{
    updateSwitchedOff();
    return switchedOff;
}

void MidiInputKeeper::updateSwitchedOff()
{
    for (const auto& input : present)
        if (input.wasEnabled && !input.device.isEnabled())
            switchedOff.insert(input.device.name);
    for (auto& input : present)
    {
        input.wasEnabled = input.device.isEnabled();
        if (input.wasEnabled)
            switchedOff.erase(input.device.name);
    }
}

} // namespace Sampler
