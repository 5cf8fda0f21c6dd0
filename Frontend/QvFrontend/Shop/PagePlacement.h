// Calculates the position of the window that shows a web page. This window covers everything that JUCE draws. So it
// needs holes where JUCE components should be in front of the page.

#pragma once

#include "Browser/Protocol.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Returns the place above this component, with a hole for each JUCE component in front of it. While a modal component
/// blocks this component, the page is hidden.
browser::Place placeOver(const juce::Component& component);

} // namespace Sampler
