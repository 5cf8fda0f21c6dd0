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
    for (const auto& input : present)
        if (std::ranges::none_of(found, [&](const auto& each) { return isSame(each, input.device); }))
            input.device.setEnabled(false);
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
