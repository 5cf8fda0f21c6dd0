#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Commander/Commands/CommandSupport.h"
#include "QvFrontend/Commander/Commands/CustomCommands/CustomCommands.h"

namespace Sampler
{

VersionCommand::VersionCommand(QvCommander& owner)
    : ConsoleCommand(owner, "This command prints the current version number.")
{
}

void VersionCommand::execute(const std::string&, const Arguments&, std::ostream& out)
{
    writeLine(out, "This is version ", QvSamplerModel::getSamplerVersion(), '.');
}

} // namespace Sampler
