// The balance slider and the fader of the mixer strips. A Ctrl-click resets them and notifies their listeners
// synchronously. They ignore the mouse wheel, so that it scrolls the page.

#pragma once

#include "QvFrontend/Toolkit/Values/ResettableSlider.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace Sampler
{

/// The values range from -100 to 100.
class BalanceSlider : public ResettableSlider
{
public:
    BalanceSlider();

    void show(float balance) { setValue(std::isnan(balance) ? 0 : balance, juce::dontSendNotification); }

private:
    void reset(double value) override { setValue(value, juce::sendNotificationSync); }
};

/// The values range from 0 to 1. VolumeMapping converts them to decibels.
class Fader : public ResettableSlider, public juce::Timer
{
public:
    Fader();

    /// Moves the fader to this position in five steps of 20 ms, without notifying the listeners. If the user is holding
    /// the fader, it moves after the release. If the fader isn't visible, it jumps.
    void animateTo(double position);

    void timerCallback() override;

private:
    void reset(double value) override { setValue(value, juce::sendNotificationSync); }
    /// Called when the user has moved the fader. Ends a movement that animateTo() has started.
    void valueChanged() override { volumeSmoothed.setCurrentAndTargetValue(getValue()); }

    juce::SmoothedValue<double> volumeSmoothed;
};

} // namespace Sampler
