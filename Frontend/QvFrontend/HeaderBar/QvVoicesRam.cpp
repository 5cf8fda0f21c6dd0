#include "QvFrontend/HeaderBar/QvVoicesRam.h"

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{
namespace
{

juce::String describeMemory(std::uint64_t bytes)
{
    constexpr double mebibyte = 1 << 20, gibibyte = 1 << 30;
    const auto size = static_cast<double>(bytes);
    return size < gibibyte ? juce::String(size / mebibyte, 1) + " MB" : juce::String(size / gibibyte, 1) + " GB";
}

} // namespace

void QvVoicesRam::setVoices(std::uint32_t count, bool isBypassing)
{
    const int activity = isBypassing ? std::max(activityInTenths - 1, 0) : 9;
    if (count == voiceCount && activity == activityInTenths)
        return;
    voiceCount = count;
    activityInTenths = activity;
    repaint();
}

void QvVoicesRam::setRam(std::uint64_t bytes, bool warning)
{
    const auto text = describeMemory(bytes);
    if (text == memoryText && warning == memoryWarning)
        return;
    memoryText = text;
    memoryWarning = warning;
    repaint();
}

void QvVoicesRam::paint(juce::Graphics& graphics)
{
    using namespace juce::Colours;
    constexpr auto left = juce::Justification::centredLeft;
    const int middle = getWidth() / 2, secondRow = getHeight() / 2 + 2;

    graphics.setFont(QvLookAndFeel::getQvFont(QvFont::small));
    graphics.setColour(white);
    graphics.drawText("Voices", 0, 2, 40, 12, left);
    graphics.drawText("RAM", 0, secondRow, 40, 12, left);
    graphics.setColour(white.interpolatedWith(orangered, static_cast<float>(activityInTenths) / 10));
    graphics.drawText(juce::String(voiceCount), middle, 2, middle, 12, left);
    graphics.setColour(memoryWarning ? orangered : white);
    graphics.drawText(memoryText, middle, secondRow, 60, 12, left);
}

} // namespace Sampler
