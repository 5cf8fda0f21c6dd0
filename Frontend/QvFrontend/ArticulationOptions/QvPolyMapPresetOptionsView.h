// The page with the options of a poly-map preset. It is shown instead of the options of an articulation.

#pragma once

#include "QvFrontend/Toolkit/Widgets/SwitchButton.h"

namespace Sampler
{

class QvPolyMapPresetOptionsView : public juce::Component
{
public:
    QvPolyMapPresetOptionsView();

    /// Sets the title at the top of the page. Hides juce::Component::setTitle(), which sets a name for screen readers.
    void setTitle(const juce::String& newTitle);

    void paint(juce::Graphics& g) override;
    void resized() override;

    SwitchButton velocityButton{"velocitySwitchButton", "VELOCITY"};
    SwitchButton ccButton{"ccSwitchButton", "CC"};
    SwitchButton xfadeButton{"xfadeSwitchButton", "XFade"};

private:
    juce::String title;
};

} // namespace Sampler
