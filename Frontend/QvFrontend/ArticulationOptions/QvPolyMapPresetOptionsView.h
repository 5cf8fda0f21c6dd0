// The page of a poly-map preset, in place of the option panel.

#pragma once

#include "QvFrontend/Toolkit/Widgets/SwitchButton.h"

namespace Sampler
{

class QvPolyMapPresetOptionsView : public juce::Component
{
public:
    QvPolyMapPresetOptionsView();

    /// Hides the component's own, which names it to screen readers.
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
