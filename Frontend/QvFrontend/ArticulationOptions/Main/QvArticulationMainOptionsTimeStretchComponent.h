// The content of the time-stretch dialog. So far, no button opens this dialog, and the chosen option has no effect.

#pragma once

#include "QvFrontend/Toolkit/Widgets/DialogButton.h"
#include "QvFrontend/Toolkit/Widgets/QvComboBox.h"

namespace Sampler
{

class QvArticulationMainOptionsTimeStretchComponent : public juce::Component
{
public:
    QvArticulationMainOptionsTimeStretchComponent();

    void initialise(int width, int height) { setSize(width, height); }
    void paint(juce::Graphics& g) override;

    QvComboBox placementBox{"placeArticulationComboBox"};
    DialogButton okButton{"OK"};
};

} // namespace Sampler
