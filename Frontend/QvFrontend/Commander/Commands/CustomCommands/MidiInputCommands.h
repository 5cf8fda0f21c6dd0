// "device midi ...", apart from the machine's devices.

#pragma once

#include "QvFrontend/Commander/Command.h"

#include <functional>

namespace Sampler
{

struct MidiInputSwitch
{
    /// Two inputs may have the same.
    std::string name;
    std::function<bool()> isEnabled;
    /// Has no effect when the input can't be opened.
    std::function<void(bool)> setEnabled;
};

/// The arguments begin with "midi". The inputs are numbered from 1.
void runMidiInputCommand(const std::vector<MidiInputSwitch>& inputs, const Command::Arguments& arguments,
                         std::ostream& out);

} // namespace Sampler
