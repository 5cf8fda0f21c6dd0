#include "QvFrontend/Mixer/Strips/StripSliders.h"

#include "QvFrontend/Mixer/Strips/StripScales.h"

namespace Sampler
{

BalanceSlider::BalanceSlider() : ResettableSlider(LinearHorizontal, 0)
{
    setRange(-100, 100);
    setScrollWheelEnabled(false);
}

Fader::Fader() : ResettableSlider(LinearVertical, VolumeMapping::toPosition(0))
{
    setRange(0, 1);
    setScrollWheelEnabled(false);
    volumeSmoothed.reset(5);
}

void Fader::animateTo(double position)
{
    if (position == volumeSmoothed.getTargetValue())
        return;
    if (!isShowing())
    {
        volumeSmoothed.setCurrentAndTargetValue(position);
        setValue(position, juce::dontSendNotification);
        return;
    }
    volumeSmoothed.setTargetValue(position);
    if (!isTimerRunning())
        startTimer(20);
}

void Fader::timerCallback()
{
    const double position = volumeSmoothed.getNextValue();
    if (const bool isHeld = getThumbBeingDragged() >= 0; isHeld)
        return;
    setValue(position, juce::dontSendNotification);
    if (!volumeSmoothed.isSmoothing())
        stopTimer();
}

} // namespace Sampler
