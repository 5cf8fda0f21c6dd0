#include "QvFrontend/Commander/Commands/CustomCommands/CustomCommands.h"

#include "QvFrontend/Commander/QvCommander.h"

namespace Sampler
{

void registerCustomCommands(QvCommander& commander)
{
    commander.registerCommand("VERSION", std::make_shared<VersionCommand>(commander));
    commander.registerCommand("IMPORT", std::make_shared<ImportCommand>(commander));
    commander.registerCommand("INSTRUMENT", std::make_shared<InstrumentCommand>(commander));
    commander.registerCommand("DEVICE", std::make_shared<DeviceCommand>(commander));
    commander.registerCommand("Mic", std::make_shared<MicCommand>(commander));
    commander.registerCommand("Options", std::make_shared<OptionsCommand>(commander));
    commander.registerCommand("File", std::make_shared<FileCommand>(commander));
}

} // namespace Sampler
