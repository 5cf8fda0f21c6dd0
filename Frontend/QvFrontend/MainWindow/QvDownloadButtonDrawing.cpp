#include "QvFrontend/MainWindow/QvDownloadButtonDrawing.h"

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

void QvDownloadButtonDrawing::setPageActive(bool active)
{
    if (std::exchange(pageActive, active) != active)
        repaint();
}

void QvDownloadButtonDrawing::setInProgress(bool running)
{
    if (std::exchange(inProgress, running) != running)
        repaint();
}

void QvDownloadButtonDrawing::paint(juce::Graphics& graphics)
{
    // From the design's units to whole pixels.
    const auto u = [this](int units)
    { return static_cast<float>(juce::roundToInt(getWidth() * units / static_cast<double>(designWidth))); };

    if (pageActive)
    {
        const juce::Rectangle plate(u(designWidth), u(42));
        graphics.setColour(QvLookAndFeel::getQvColour(QvColours::light));
        graphics.fillRoundedRectangle(plate, u(4));
        graphics.setColour(juce::Colours::black);
        graphics.drawRoundedRectangle(plate, u(4), 1);
    }

    graphics.setColour(pageActive ? juce::Colours::black : juce::Colours::white);
    graphics.drawRoundedRectangle(u(10), u(3), u(36), u(36), u(3), u(2));
    graphics.fillRect(u(19), u(31), u(18), u(2));
    graphics.fillRect(u(27), u(7), u(2), u(19));
    graphics.drawLine(u(36), u(19), u(28), u(27), u(2));
    graphics.drawLine(u(28), u(27), u(20), u(19), u(2));

    if (pageActive || inProgress)
    {
        graphics.setColour(juce::Colours::white);
        graphics.fillEllipse(u(1), u(25), u(23), u(23));
        juce::Path triangle;
        triangle.addTriangle(u(12), u(44), u(19), u(33), u(6), u(33));
        graphics.setColour(juce::Colours::black);
        graphics.fillPath(triangle);
    }
}

} // namespace Sampler
