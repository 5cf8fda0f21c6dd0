#include "QvFrontend/Toolkit/Values/QvSmallLevelMeter.h"

namespace Sampler
{

QvSmallLevelMeter::QvSmallLevelMeter(bool isVertical, float lowest, float highest)
    : juce::Component("Level"), vertical(isVertical), minimum(lowest), maximum(highest)
{
}

void QvSmallLevelMeter::setValue(float newValue)
{
    const float limited = newValue >= minimum ? std::min(newValue, maximum) : minimum;
    if (std::exchange(value, limited) != limited)
        repaint();
}

void QvSmallLevelMeter::paint(juce::Graphics& g)
{
    constexpr float redFrom = 0.95f;
    const float level = maximum > minimum ? (value - minimum) / (maximum - minimum) : 0.0f;
    const auto length = static_cast<float>(vertical ? getHeight() : getWidth());

    g.setColour(juce::Colour(0xff4f4f4f));
    g.fillRect(getSection(0.0f, 1.0f));
    g.fillRect(getSection(0.0f, std::clamp(level, 0.0f, redFrom) * length));

    g.setColour(juce::Colour(0xff440202));
    if (level > redFrom)
        g.fillRect(getSection(redFrom * length, level * length));
    g.fillRect(getSection(length - 2.5f, length));
}

juce::Rectangle<float> QvSmallLevelMeter::getSection(float from, float to) const
{
    const auto bounds = getLocalBounds().toFloat();
    return vertical ? bounds.withY(bounds.getHeight() - to).withHeight(to - from)
                    : bounds.withX(from).withWidth(to - from);
}

} // namespace Sampler
