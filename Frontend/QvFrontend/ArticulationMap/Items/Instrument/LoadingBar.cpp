#include "QvFrontend/ArticulationMap/Items/Instrument/LoadingBar.h"

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{
namespace
{

constexpr int frameMs = 18;
constexpr float pi = juce::MathConstants<float>::pi;
constexpr float dotPhasePerMs = 0.13f / 50;
constexpr int dotCount = 3;

juce::Colour getBlue()
{
    return QvLookAndFeel::getQvStyleSheetColour(QvStyleSheetColors::darkBlue);
}

} // namespace

LoadingBar::LoadingBar(std::function<void()> frameCallback) : onFrame(std::move(frameCallback))
{
    startTimer(frameMs);
}

void LoadingBar::setProgress(double progress)
{
    if (progress - 0.1 > target)
        start = target;
    target = progress;
}

void LoadingBar::timerCallback()
{
    // The bar moves at constant speed for the first half of the way to `target`, and then slows down.
    shown += (target - (shown < std::midpoint(start, target) ? start : shown)) / 100;
    dotPhase = std::fmod(dotPhase + dotPhasePerMs * frameMs, pi);
    onFrame();
}

void LoadingBar::paint(juce::Graphics& graphics, float width, float height) const
{
    constexpr float left = 35;
    graphics.setColour(getBlue());
    graphics.drawLine(left, height - 3, left + static_cast<float>(shown) * (width - left), height - 3, 3);
    paintDots(graphics, {0, height - 7, 26, 7});
}

void LoadingBar::paintDots(juce::Graphics& graphics, juce::Rectangle<float> area) const
{
    juce::ColourGradient shades(getBlue().withAlpha(0.2f), {}, getBlue(), {1, 0}, false);
    shades.addColour(0.5, getBlue().withAlpha(0.4f));

    const float cellWidth = area.getWidth() / dotCount;
    for (int dot = 0; dot < dotCount; ++dot)
    {
        const auto cell = area.removeFromLeft(cellWidth);
        const float pulse = 1 - std::abs(std::sin(dotPhase - static_cast<float>(dot) * pi / dotCount));
        const float diameter = pulse * (std::min(cell.getWidth(), cell.getHeight()) - 3) + 2;
        graphics.setColour(shades.getColourAtPosition(pulse));
        graphics.fillEllipse(cell.withSizeKeepingCentre(diameter, diameter));
    }
}

} // namespace Sampler
