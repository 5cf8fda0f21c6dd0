// The level meters for the left and the right channel of the main output.

#pragma once

#include "QvFrontend/Toolkit/Values/QvSmallLevelMeter.h"

namespace Sampler
{

class QvAudioMainOutput : public juce::Component
{
public:
    static constexpr float lowestDecibels = -90;

    explicit QvAudioMainOutput(bool isVertical);

    void setLeftChannelLevel(float decibels) { left.setValue(decibels); }
    void setRightChannelLevel(float decibels) { right.setValue(decibels); }

    void resized() override;

    QvSmallLevelMeter left, right;

private:
    const bool vertical;
};

} // namespace Sampler
