// Runs the "device midi" commands. They are separate from DeviceCommand, so that tests can use them without real MIDI
// devices.

#pragma once

#include "QvBackend/Devices/MidiInputSwitch.h"
#include "QvFrontend/Commander/Command.h"

namespace Sampler
{

/// The first argument must be "midi". The commands number the inputs from 1.
void runMidiInputCommand(const std::vector<MidiInputSwitch>& inputs, const Command::Arguments& arguments,
                         std::ostream& out);

} // namespace Sampler
