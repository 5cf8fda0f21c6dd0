// Where the web page's window belongs. It lies above all that JUCE draws, so it has to make way for what is in front.

#pragma once

#include "Browser/Protocol.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Over the component, with holes for the components in front of it. Hidden while a modal component blocks it.
browser::Place placeOver(const juce::Component& component);

} // namespace Sampler
