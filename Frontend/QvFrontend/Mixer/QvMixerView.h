// The mixer page.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvMixerView : public juce::Component
{
public:
    QvMixerView();
};

} // namespace Sampler
