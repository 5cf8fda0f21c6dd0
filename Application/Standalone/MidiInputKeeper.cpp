#include "Standalone/MidiInputKeeper.h"

#include <algorithm>

namespace Sampler
{

namespace
{

/// An identifier that has become free may be given to another keyboard.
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
    // Often enough to see that a cable was loose for a moment: the connection is lost then.
    startTimer(250);
}

void MidiInputKeeper::look()
{
    noteSwitches();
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
    noteSwitches();
    return switchedOff;
}

void MidiInputKeeper::noteSwitches()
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
