#include "QvFrontend/HeaderBar/QvCPUDiskLoad.h"

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

void QvCPUDiskLoad::show(int& percent, double load)
{
    // Add a tiny amount before the decimals are cut off, because 0.29 * 100 is slightly less than 29.
    const auto whole = static_cast<int>(load * 100 + 1e-9);
    if (std::exchange(percent, whole) != whole)
        repaint();
}

void QvCPUDiskLoad::paint(juce::Graphics& graphics)
{
    graphics.setFont(QvLookAndFeel::getQvFont(QvFont::small));
    paintRow(graphics, 2, "CPU", cpuPercent);
    paintRow(graphics, getHeight() / 2 + 2, "DISK", diskPercent);
}

void QvCPUDiskLoad::paintRow(juce::Graphics& graphics, int y, const char* title, int percent) const
{
    graphics.setColour(juce::Colours::white);
    graphics.drawText(title, 0, y, 36, 12, juce::Justification::centredLeft);
    graphics.setColour(percent > 99 ? juce::Colour(0xffc20202) : QvLookAndFeel::getQvColour(QvColours::light));
    graphics.drawText(juce::String(percent) + "%", 32, y, getWidth() - 35, 12, juce::Justification::centredLeft);
}

} // namespace Sampler
