// The page that lists what a search has found.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvSearchView : public juce::Component
{
public:
    QvSearchView();
};

} // namespace Sampler
