// The commands about the console itself: HELP, and CD and LS for the component tree.

#pragma once

namespace Sampler
{

class QvCommander;

void registerSystemCommands(QvCommander& commander);

} // namespace Sampler
