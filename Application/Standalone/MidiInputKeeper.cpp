#include "Standalone/MidiInputKeeper.h"

#include <algorithm>

namespace Sampler
{

namespace
{

/// An identifier that has become free may be given to another keyboard.
bool contains(const std::vector<MidiInputSwitch>& inputs, const MidiInputSwitch& sought)
{
    return std::ranges::any_of(inputs, [&](const MidiInputSwitch& input)
                               { return input.identifier == sought.identifier && input.name == sought.name; });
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
    auto found = listInputs(manager);
    for (const auto& input : present)
        if (!contains(found, input))
            input.setEnabled(false);
    for (const auto& input : found)
        if (!contains(present, input))
            input.setEnabled(!switchedOff.contains(input.name));
    present = std::move(found);
}

const MidiInputKeeper::Names& MidiInputKeeper::getSwitchedOff()
{
    noteSwitches();
    return switchedOff;
}

void MidiInputKeeper::noteSwitches()
{
    for (const auto& input : present)
        if (!input.isEnabled())
            switchedOff.insert(input.name);
    for (const auto& input : present)
        if (input.isEnabled())
            switchedOff.erase(input.name);
}

} // namespace Sampler
