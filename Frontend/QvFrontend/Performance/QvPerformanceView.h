// The page that the selected instrument's script builds.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvPerformanceView : public juce::Component
{
public:
    QvPerformanceView();
};

} // namespace Sampler
