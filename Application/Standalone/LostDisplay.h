// When the X server goes, as at the end of a desktop's session, Xlib would end the process at once.

#pragma once

namespace Sampler
{

/// From here on the message loop ends instead, and the application with it in good order. Call it once a window is
/// open.
void outliveDisplay();

} // namespace Sampler
