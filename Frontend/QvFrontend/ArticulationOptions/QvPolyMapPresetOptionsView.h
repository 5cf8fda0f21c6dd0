// The option page of the selected poly-map preset.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvPolyMapPresetOptionsView : public juce::Component
{
public:
    QvPolyMapPresetOptionsView();

    /// Hides the component's own, which names it to screen readers.
    void setTitle(const juce::String& newTitle);

private:
    juce::String title;
};

} // namespace Sampler
