// The picture that stands for the player in the desktop's menu, for its window.

#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Sampler
{

juce::Image drawPlayerIcon();

} // namespace Sampler
