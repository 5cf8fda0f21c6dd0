// Draws the icon of the player's window. It is the same image that the menu of the desktop shows.

#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Sampler
{

juce::Image drawPlayerIcon();

} // namespace Sampler
