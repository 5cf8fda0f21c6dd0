// Draws the icon of the player's window. The desktop shows the same image in its application menu.

#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Sampler
{

juce::Image drawPlayerIcon();

} // namespace Sampler
