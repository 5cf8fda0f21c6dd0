#include "QvFrontend/Commander/Commands/CustomCommands/MidiInputCommands.h"

#include "QvFrontend/Commander/Commands/CommandSupport.h"

namespace Sampler
{
namespace
{

using Inputs = std::vector<MidiInputSwitch>;

void list(const Inputs& inputs, const Command::Arguments&, std::ostream& out)
{
    if (inputs.empty())
        writeLine(out, "You do not have any midi devices.");
    int number = 0;
    for (const auto& input : inputs)
        writeLine(out, input.isEnabled() ? "* " : "", ++number, " - ", input.name);
}

template <bool enabled>
void setEnabled(const Inputs& inputs, const Command::Arguments& arguments, std::ostream& out)
{
    if (arguments.size() < 3)
        return writeLine(out, "You must specify a MIDI device to ", arguments[1], '.');
    const auto number = readNumber<int>(arguments[2]);
    if (number < 1 || number > std::ssize(inputs))
        return writeLine(out, "You do not have a MIDI device with the ID ", number,
                         ", use device midi ls to get the appropriate number.");

    const auto& input = inputs[static_cast<std::size_t>(number - 1)];
    input.setEnabled(enabled);
    writeLine(out, "Set ", input.name, " to ", input.isEnabled());
}

struct Subcommand
{
    std::string_view word;
    void (*run)(const Inputs&, const Command::Arguments&, std::ostream&);
};

constexpr Subcommand subcommands[] = {
    {"ls", list},
    {"set", setEnabled<true>},
    {"unset", setEnabled<false>},
};

} // namespace

void runMidiInputCommand(const Inputs& inputs, const Command::Arguments& arguments, std::ostream& out)
{
    if (arguments.size() < 2)
        return writeLine(out, "device midi expects a third argument, such as ls, set, or unset.");
    if (const auto* subcommand = findRow(subcommands, arguments[1]))
        subcommand->run(inputs, arguments, out);
    else
        writeLine(out, "Unrecognized argument \"", arguments[1], '"');
}

} // namespace Sampler
