// A stepped slider with a label over each step.

#pragma once

#include "QvFrontend/Toolkit/Look/SelfStyled.h"

namespace Sampler
{

/// Its value is the index of an item.
class QvPerformanceSlider : public SelfStyled<juce::Slider>
{
public:
    /// The thumb covers `thumbFraction` of the track's height, from below. The margin lies on both sides of the track.
    QvPerformanceSlider(const juce::StringArray& stepItems, float labelPoints, float thumbFraction, float labelTopInset,
                        int trackMargin);

    /// Fewer than two leave the range as it was.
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
