// The column beside the pages that lists what is loaded.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvArticulationMapView : public juce::Component
{
public:
    QvArticulationMapView();
};

} // namespace Sampler
