// A slider that a script has added to the performance page.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class PageSlider : public juce::Slider
{
public:
    using Slider::Slider;

    /// Stores two values for the script. They have no effect on the slider.
    void setMarkedRange(double first, double second) { marked = juce::Range<double>::between(first, second); }
    juce::Range<double> getMarkedRange() const
    {
        return {getRange().clipValue(marked.getStart()), getRange().clipValue(marked.getEnd())};
    }

private:
    juce::Range<double> marked;
};

} // namespace Sampler
