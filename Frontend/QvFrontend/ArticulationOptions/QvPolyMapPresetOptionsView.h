// The page of a poly-map preset, in place of the option panel.

#pragma once

#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"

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

    QvRoundedCornerButton velocityButton{"velocitySwitchButton", "VELOCITY", false, 12, 0, false};
    QvRoundedCornerButton ccButton{"ccSwitchButton", "CC", false, 12, 0, false};
    QvRoundedCornerButton xfadeButton{"xfadeSwitchButton", "XFade", false, 12, 0, false};

private:
    juce::String title;
};

} // namespace Sampler
