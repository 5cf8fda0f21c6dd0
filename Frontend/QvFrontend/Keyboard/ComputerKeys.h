// The computer's keys as places on the keyboard, whatever is printed there. JUCE knows only what they type.

#pragma once

#include <bitset>

namespace Sampler
{

/// While a key is held, the X server repeats it as a release and a press, and JUCE sees through that only if both have
/// arrived when it looks. This asks the server to send the player's windows just the presses.
void stopReleasesOfHeldKeys();

/// Where an American keyboard has this character. 0 for none.
int getPlaceOf(int character);
/// Where the key is that JUCE tells of right now.
int getPlaceOfKeyEvent();

/// By their places. The X server also knows of a release that another program's window has got.
std::bitset<256> getHeldKeys();

} // namespace Sampler
