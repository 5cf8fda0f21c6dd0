// "device midi ...", apart from the machine's devices.

#pragma once

#include "QvBackend/Devices/MidiInputSwitch.h"
#include "QvFrontend/Commander/Command.h"

namespace Sampler
{

/// The arguments begin with "midi". The inputs are numbered from 1.
void runMidiInputCommand(const std::vector<MidiInputSwitch>& inputs, const Command::Arguments& arguments,
                         std::ostream& out);

} // namespace Sampler
