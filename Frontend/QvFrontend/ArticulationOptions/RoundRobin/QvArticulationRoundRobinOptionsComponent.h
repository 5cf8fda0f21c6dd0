// The "RR" page of the articulation options. It contains a ring with all round robins, and settings for the order in
// which they are played.

#pragma once

#include "QvFrontend/ArticulationOptions/OptionPage.h"
#include "QvFrontend/ArticulationOptions/RoundRobin/QvRoundRobinControl.h"
#include "QvFrontend/Toolkit/Look/ButtonLooks.h"
#include "QvFrontend/Toolkit/Values/QvValueEdit.h"

namespace Sampler
{

class QvArticulationRoundRobinOptionsComponent : public OptionPage
{
    QvRoundCheckBoxLF checkBoxLook;

public:
    QvArticulationRoundRobinOptionsComponent();

    void resized() override;

    juce::ToggleButton randomBox{"Random RR"}, syllableBox{"Syllable RR"}, newNoteResetsBox{"New Note Resets"};
    QvValueEdit resetAfterEdit{"Reset after ",
                               ValueType::MILLISECONDS,
                               0,
                               50000,
                               {.backgroundColour = QvLookAndFeel::getQvColour(QvColours::warmPanel)}};
    QvRoundRobinControl ring;
};

} // namespace Sampler
