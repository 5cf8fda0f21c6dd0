#include "QvFrontend/Toolkit/Values/QvLinearSlider.h"

namespace Sampler
{
namespace
{

QvFont chooseFont(float size)
{
    static constexpr std::pair<float, QvFont> fonts[]{
        {20.0f, QvFont::title}, {16.0f, QvFont::heading}, {14.0f, QvFont::large}, {13.0f, QvFont::normal}};
    for (const auto& [from, font] : fonts)
        if (size >= from)
            return font;
    return QvFont::small;
}

} // namespace

QvLinearSlider::QvLinearSlider(const juce::String& caption, float sliderHeight, float fontSize, float resetValue)
    : slider(juce::Slider::LinearHorizontal, resetValue), name(caption)
{
    setFontType(chooseFont(fontSize));
    slider.setLookAndFeel(&look);
    slider.setRange(0.0, 1.0);
    slider.setSize(120, static_cast<int>(sliderHeight));
    slider.onValueChange = [this] { notifyListeners(); };
    addAndMakeVisible(slider);
}

void QvLinearSlider::paint(juce::Graphics& g)
{
    g.setColour(QvLookAndFeel::getQvColour(QvColours::light));
    g.setFont(font);
    g.drawText(name, getLocalBounds().withY(slider.getBottom() + 2).toFloat().withHeight(2.0f * font.getHeight()),
               juce::Justification::centredTop, false);
}

} // namespace Sampler
