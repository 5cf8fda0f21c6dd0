#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Commander/Commands/CommandSupport.h"
#include "QvFrontend/Commander/Commands/CustomCommands/CustomCommands.h"
#include "QvFrontend/Commander/Commands/CustomCommands/MidiInputCommands.h"
#include "QvFrontend/Commander/QvCommander.h"

namespace Sampler
{
namespace
{

void run(const SamplerModel& model, const Command::Arguments& arguments, std::ostream& out)
{
    auto* const manager = model.getAudioDeviceManager();
    if (manager == nullptr)
        return writeLine(out, "This command is only available in standalone mode.");
    if (arguments.empty())
        return writeLine(out, "Expected a subcommand.");
    if (const auto word = toLowerCase(arguments[0]); word != "midi")
        return writeLine(out, "Unrecognized subcommand \"", word, '"');
    runMidiInputCommand(findMidiInputs(*manager), arguments, out);
}

} // namespace

DeviceCommand::DeviceCommand(QvCommander& owner)
    : ConsoleCommand(owner, "This command allows you to list and configure Audio and MIDI devices.\n"
                            "use device midi to make modifications to midi devices. Possible commands are:\n"
                            "device midi ls to list devices\n"
                            "device midi set <device number> to enable a device from the device midi ls command\n"
                            "device midi unset <device number> to disable a device from the device midi ls command")
{
}

void DeviceCommand::execute(const std::string&, const Arguments& arguments, std::ostream& out)
{
    runWithErrorGuard(out, [&] { run(commander.getModel(), arguments, out); });
}

} // namespace Sampler
