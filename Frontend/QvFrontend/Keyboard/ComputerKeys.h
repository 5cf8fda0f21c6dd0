// Identifies the keys of the computer's keyboard by their place, so that the keyboard layout doesn't matter. JUCE only
// knows which character a key types. A place is an X11 key code.

#pragma once

#include <bitset>

namespace Sampler
{

/// While a key is held, the X server repeats it by sending a release and a press again and again. JUCE can't always
/// recognise these repetitions, so a held note would be interrupted. This function asks the X server to send only the
/// presses.
void suppressAutoRepeatReleases();

/// Returns the X11 key code of the key that types this character on an American keyboard, or 0 if there is none. The
/// code belongs to the position of the key, so it's the same for all keyboard layouts.
int getPlaceOfCharacter(int character);
/// Call this while JUCE reports a key event. Returns the X11 key code of the key.
int getPlaceOfKeyEvent();

/// Returns the X11 key codes of the keys that are held down right now. Asks the X server, because we aren't notified if
/// a key is released in another program's window.
std::bitset<256> getHeldKeys();

} // namespace Sampler
