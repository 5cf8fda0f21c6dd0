// What JUCE doesn't find out about a computer key that holds a note.

#pragma once

namespace Sampler
{

/// While a key is held, the X server repeats it as a release and a press, and JUCE sees through that only if both have
/// arrived when it looks. This asks the server to send the player's windows just the presses.
void stopReleasesOfHeldKeys();

/// Asks the X server, which also knows of a release that another program's window has got. JUCE knows only its own.
bool isKeyHeld(char character);

} // namespace Sampler
