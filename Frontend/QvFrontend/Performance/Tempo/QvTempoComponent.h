// The tempo panel. It contains settings for articulations that adapt to the tempo.

#pragma once

#include "QvFrontend/Performance/ControllerNumberEdit.h"
#include "QvFrontend/Performance/QvPerformanceSlider.h"
#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"

namespace Sampler
{

class QvTempoComponent : public juce::Component
{
public:
    /// The steps of `tempoSlider`.
    enum class tempoModes
    {
        half,
        tripletHalf,
        normal,
        tripletDouble,
        twice
    };

    QvTempoComponent();

    void setCurrentTempoMode(tempoModes mode) { tempoSlider.setValue(static_cast<int>(mode)); }
    void setCurrentTempoModeCC(int controller) { controllerEdit.setValue(controller); }

    void paint(juce::Graphics&) override;
    void resized() override;

    // The panel doesn't show these two widgets at the moment, but QvTempoController already connects them with the
    // instrument.
    ControllerNumberEdit controllerEdit{" Tempo"};
    QvPerformanceSlider tempoSlider{{"x1/2", "Tripl 1/2", "x1", "Tripl x2", "x2"}, 10.5f, 0.7f, 0.5f, 10};

    QvRoundedCornerButton lockToBeatButton{"LOCK TO BEAT", "LOCK TO BEAT", false, 9, 0, false};
    QvRoundedCornerButton autoTempoButton{"AUTO TEMPO", "AUTO TEMPO", false, 9, 0, false};
};

} // namespace Sampler
