// Lets the player shut down normally if the X server ends, for example because the user logs out. By default, Xlib
// would end the process at once.

#pragma once

namespace Sampler
{

/// Call this after a window was opened. If the X server ends later, only the message loop ends, and the application can
/// save the project.
void quitWhenDisplayIsLost();

} // namespace Sampler
