// The option pages of the selected articulation.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvArticulationOptionsView : public juce::Component
{
public:
    QvArticulationOptionsView();
};

} // namespace Sampler
