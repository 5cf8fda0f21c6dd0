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
    // Converts a length in the units of the design to whole pixels. In these units, the icon is `designWidth` wide.
    const auto u = [this](int units)
    { return static_cast<float>(juce::roundToInt(getWidth() * units / static_cast<double>(designWidth))); };

    if (pageActive)
    {
        graphics.setColour(QvLookAndFeel::getQvColour(QvColours::light));
        graphics.fillRoundedRectangle(0, 0, u(designWidth), u(42), u(4));
    }

    // JUCE draws one half of a line's width on each side of the given coordinates. Move the line by half its width, so
    // that its edges lie exactly between two pixels and look sharp.
    const float weight = u(2), half = weight / 2, stem = u(27) + half;
    graphics.setColour(pageActive ? juce::Colours::black : juce::Colours::white);
    graphics.drawRoundedRectangle(stem - u(18), u(3) - half, u(36), u(36), u(3), weight);
    graphics.fillRect(u(19), u(31), u(18), weight);
    graphics.fillRect(u(27), u(7), weight, u(19));
    for (const float side : {-u(8), u(8)})
        graphics.drawLine(stem + side, u(19), stem, u(27), weight);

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
