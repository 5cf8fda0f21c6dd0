#include "QvFrontend/Options/Devices/QvSimpleDeviceManagerInputLevelMeter.h"

namespace Sampler
{

QvSimpleDeviceManagerInputLevelMeter::QvSimpleDeviceManagerInputLevelMeter(juce::AudioDeviceManager& manager)
    : inputLevel(manager.getInputLevelGetter())
{
    startTimer(50);
}

void QvSimpleDeviceManagerInputLevelMeter::paint(juce::Graphics& g)
{
    getLookAndFeel().drawLevelMeter(g, getWidth(), getHeight(), std::cbrt(level));
}

void QvSimpleDeviceManagerInputLevelMeter::timerCallback()
{
    constexpr float smallestChange = 0.005f;
    const auto measured = static_cast<float>(inputLevel->getCurrentLevel());
    if (!isShowing())
        level = 0;
    else if (std::abs(measured - level) > smallestChange)
    {
        level = measured;
        repaint();
    }
}

} // namespace Sampler
