// The slider that a script adds to its page.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class PageSlider : public juce::Slider
{
public:
    using Slider::Slider;

    /// A pair of values that the script may keep here. JUCE has one only in the styles with two thumbs.
    void setMarkedRange(double first, double second) { marked = juce::Range<double>::between(first, second); }
    juce::Range<double> getMarkedRange() const
    {
        return {getRange().clipValue(marked.getStart()), getRange().clipValue(marked.getEnd())};
    }

private:
    juce::Range<double> marked;
};

} // namespace Sampler
