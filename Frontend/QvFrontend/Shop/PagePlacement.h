// Calculates the position of the window that shows a web page. This window covers everything that JUCE draws. So it
// needs holes where JUCE components should be in front of the page.

#pragma once

#include "Browser/Protocol.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Returns the position for a web page that covers `component`. The page has a hole for each JUCE component in front of
/// `component`. While a modal component blocks `component`, the page is hidden.
browser::Place placeOver(const juce::Component& component);

} // namespace Sampler
