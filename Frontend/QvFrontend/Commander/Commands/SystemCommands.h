// The HELP command, and the commands CD and LS, which navigate through the component tree of the user interface.

#pragma once

namespace Sampler
{

class QvCommander;

void registerSystemCommands(QvCommander& commander);

} // namespace Sampler
