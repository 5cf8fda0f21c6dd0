// The "Main" page: an articulation's volume and its main switches.

#pragma once

#include "QvFrontend/ArticulationOptions/Main/QvArticulationMainOptionsTimeStretchComponent.h"
#include "QvFrontend/ArticulationOptions/OptionPage.h"
#include "QvFrontend/Toolkit/Dialogs/QvDialogWindow.h"
#include "QvFrontend/Toolkit/Values/QvKnobWidget.h"

namespace Sampler
{

class QvArticulationMainOptionsView : public OptionPage
{
public:
    QvArticulationMainOptionsView();

    void resized() override;

    QvKnobWidget volumeKnob{"Volume", "dB", 6.0, -180.0, 12.0, 0.001};
    QvRoundedCornerButton purgeButton{"PurgeButtonMainOptions", "Purge", false, 12, 0, false};
    QvRoundedCornerButton legatoButton{"LegatoButtonMainOptions", "Leg", false, 12, 0, false};
    QvRoundedCornerButton xfadeButton{"XFadeButtonMainOptions", "XFade", false, 12, 0, false};
    QvRoundedCornerButton ccButton{"CCButtonMainOptions", "CC", false, 12, 0, false};
    QvRoundedCornerButton releasesButton{"ReleasesButtonMainOptions", "Releases", false, 12, 0, false};
    QvRoundedCornerButton autoSustainButton{"AutoSustainButtonMainOptions", "Auto Sustain", false, 12, 0, false};
    QvRoundedCornerButton sustainPedalButton{"SustainPedalMainOptions", "Sustain pedal", false, 12, 0, false};

    // These two work, but have no place on the page.
    juce::Label releaseVolumeLabel{"Rel.Volume Label", "Rel. Vol."};
    juce::Slider releaseVolumeSlider{juce::Slider::LinearHorizontal, juce::Slider::NoTextBox};

    QvArticulationMainOptionsTimeStretchComponent timeStretchContent;
    std::unique_ptr<QvDialogWindow> timeStretchDialog;
};

} // namespace Sampler
