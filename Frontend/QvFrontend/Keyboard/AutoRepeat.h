// Lets a computer key hold a note.

#pragma once

namespace Sampler
{

/// While a key is held, the X server repeats it as a release and a press, and JUCE sees through that only if both have
/// arrived when it looks. This asks the server to send the player's windows just the presses.
void stopReleasesOfHeldKeys();

} // namespace Sampler
