// The two sliders of every strip. A Ctrl-click resets each, and tells its listeners at once. They
// leave the wheel to the page.

#pragma once

#include "QvFrontend/Toolkit/Values/ResettableSlider.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace Sampler
{

/// From -100 to 100.
class BalanceSlider : public ResettableSlider
{
public:
    BalanceSlider();

    /// Without notification. What is no number shows in the centre.
    void show(float balance) { setValue(std::isnan(balance) ? 0 : balance, juce::dontSendNotification); }

private:
    void reset(double value) override { setValue(value, juce::sendNotificationSync); }
};

/// From 0 to 1, see VolumeMapping.
class Fader : public ResettableSlider, public juce::Timer
{
public:
    Fader();

    /// In five steps of 20 ms, without notification. A fader that is held stays where it is until it is released, and
    /// one that nobody sees jumps.
    void glideTo(double position);

    void timerCallback() override;

private:
    void reset(double value) override { setValue(value, juce::sendNotificationSync); }
    /// The user has moved it, which ends a glide.
    void valueChanged() override { volumeSmoothed.setCurrentAndTargetValue(getValue()); }

    juce::SmoothedValue<double> volumeSmoothed;
};

} // namespace Sampler
