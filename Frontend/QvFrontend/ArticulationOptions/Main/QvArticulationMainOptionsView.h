// The "Main" page of the articulation options: the volume and the most important switches.

#pragma once

#include "QvFrontend/ArticulationOptions/Main/QvArticulationMainOptionsTimeStretchComponent.h"
#include "QvFrontend/ArticulationOptions/OptionPage.h"
#include "QvFrontend/Toolkit/Dialogs/QvDialogWindow.h"
#include "QvFrontend/Toolkit/Values/QvKnobWidget.h"
#include "QvFrontend/Toolkit/Widgets/SwitchButton.h"

namespace Sampler
{

class QvArticulationMainOptionsView : public OptionPage
{
public:
    QvArticulationMainOptionsView();

    void resized() override;

    QvKnobWidget volumeKnob{"Volume", "dB", 6.0, -180.0, 12.0, 0.001};
    SwitchButton purgeButton{"PurgeButtonMainOptions", "Purge"};
    SwitchButton legatoButton{"LegatoButtonMainOptions", "Leg"};
    SwitchButton xfadeButton{"XFadeButtonMainOptions", "XFade"};
    SwitchButton ccButton{"CCButtonMainOptions", "CC"};
    SwitchButton releasesButton{"ReleasesButtonMainOptions", "Releases"};
    SwitchButton autoSustainButton{"AutoSustainButtonMainOptions", "Auto Sustain"};
    SwitchButton sustainPedalButton{"SustainPedalMainOptions", "Sustain pedal"};

    // These two are connected to the model, but the user can't see them, because resized() doesn't give them a size.
    juce::Label releaseVolumeLabel{"Rel.Volume Label", "Rel. Vol."};
    juce::Slider releaseVolumeSlider{juce::Slider::LinearHorizontal, juce::Slider::NoTextBox};

    QvArticulationMainOptionsTimeStretchComponent timeStretchContent;
    std::unique_ptr<QvDialogWindow> timeStretchDialog;
};

} // namespace Sampler
