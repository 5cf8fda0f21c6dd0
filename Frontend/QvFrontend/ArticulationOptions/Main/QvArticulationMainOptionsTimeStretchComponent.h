// The content of the time-stretch dialog. No control opens it, and its choice is read by nobody.

#pragma once

#include "QvFrontend/Toolkit/Widgets/QvComboBox.h"
#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"

namespace Sampler
{

class QvArticulationMainOptionsTimeStretchComponent : public juce::Component
{
public:
    QvArticulationMainOptionsTimeStretchComponent();

    void initialise(int width, int height) { setSize(width, height); }
    void paint(juce::Graphics& g) override;

    QvComboBox placementBox{"placeArticulationComboBox"};
    QvRoundedCornerButton okButton{"OK", "OK", false, 11, 0, true};
};

} // namespace Sampler
