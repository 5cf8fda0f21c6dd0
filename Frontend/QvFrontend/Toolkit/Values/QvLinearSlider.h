// A horizontal slider from 0 to 1, with its name below.

#pragma once

#include "QvFrontend/Toolkit/Look/SliderLooks.h"
#include "QvFrontend/Toolkit/Values/ResettableSlider.h"
#include "QvFrontend/Toolkit/Values/ValueWidget.h"

namespace Sampler
{

class QvLinearSlider : public ValueWidget
{
public:
    /// A Ctrl-click sets the slider to `resetValue`.
    QvLinearSlider(const juce::String& caption, float sliderHeight, float fontSize, float resetValue);

    void setValue(double value, juce::NotificationType notification) { slider.setValue(value, notification); }
    double getValue() const { return slider.getValue(); }
    void setSliderHeight(float height) { slider.setSize(getWidth(), static_cast<int>(height)); }
    void setFontType(QvFont size) { font = QvLookAndFeel::getQvFont(size); }

    void paint(juce::Graphics& g) override;
    void resized() override { slider.setSize(getWidth(), slider.getHeight()); }

private:
    QvLinearSliderLF look;
    ResettableSlider slider;
    const juce::String name;
    juce::Font font;
};

} // namespace Sampler
