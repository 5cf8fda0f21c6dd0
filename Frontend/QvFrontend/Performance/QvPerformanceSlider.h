// A slider that moves in steps, with a label above each step.

#pragma once

#include "QvFrontend/Toolkit/Look/SelfStyled.h"

namespace Sampler
{

/// The value of the slider is the index of the selected item.
class QvPerformanceSlider : public SelfStyled<juce::Slider>
{
public:
    /// `thumbFraction` is the height of the thumb, divided by the height of the track. `trackMargin` is the space on
    /// each side of the track.
    QvPerformanceSlider(const juce::StringArray& stepItems, float labelPoints, float thumbFraction, float labelTopInset,
                        int trackMargin);

    /// If there are fewer than two items, the range of the slider doesn't change.
    void setItems(const juce::StringArray& stepItems);
    juce::StringArray getItems() const { return items; }

    SliderLayout getSliderLayout(juce::Slider&) override;
    void drawLinearSlider(juce::Graphics&, int x, int y, int width, int height, float thumbX, float, float, SliderStyle,
                          juce::Slider&) override;

private:
    void drawStepLabel(juce::Graphics&, int index, juce::Rectangle<float> band);

    juce::StringArray items;
    const float fontHeight, thumbPart, labelInset;
    const int margin;
};

} // namespace Sampler
