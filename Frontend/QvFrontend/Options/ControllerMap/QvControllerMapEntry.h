// One row of the controller map. It shows a function of the player, such as "Dynamics", and the MIDI controller that
// the user has chosen for this function.

#pragma once

#include "QvFrontend/Toolkit/Values/QvValueEdit.h"
#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"

namespace Sampler
{

class QvControllerMapEntry : public juce::Component
{
public:
    static constexpr int height = 30;

    QvControllerMapEntry();

    void paint(juce::Graphics& g) override;
    void paintOverChildren(juce::Graphics& g) override;
    void resized() override;

    QvValueEdit inControllerEdit{{},
                                 ValueType::CC_NAME,
                                 0,
                                 127,
                                 {.backgroundColour = QvLookAndFeel::getQvColour(QvColours::row),
                                  .textLeftMargin = 2,
                                  .valueTextBottomMargin = 4,
                                  .arrowsRightMargin = 9,
                                  .arrowsHeight = 20}};
    QvRoundedCornerButton curveButton{{}, "Curve", false, 11, 0, false};
    QvRoundedCornerButton learnButton{{}, "Learn", false, 11, 0, false};
};

} // namespace Sampler
