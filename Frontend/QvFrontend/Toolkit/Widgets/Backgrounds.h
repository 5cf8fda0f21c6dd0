// Components that paint a background and nothing else.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvColouredComponent : public juce::Component
{
public:
    explicit QvColouredComponent(juce::Colour fill) : colour(fill) {}

    void setColour(juce::Colour newColour);
    void paint(juce::Graphics&) override;

private:
    juce::Colour colour;
};

/// A horizontal gradient. It reaches the colour `middle` at one third of the width, and the colour `right` at two
/// thirds.
class QvLinearGradientComponent : public juce::Component
{
public:
    QvLinearGradientComponent(juce::Colour left, juce::Colour middle, juce::Colour right);

    void paint(juce::Graphics&) override;

private:
    juce::Colour leftColour, middleColour, rightColour;
};

/// Shows the background picture in the centre, and shrinks it if it doesn't fit.
class QvBackgroundPictureGradientComponent : public juce::Component
{
public:
    QvBackgroundPictureGradientComponent();

    void paint(juce::Graphics&) override;

private:
    juce::Image backgroundImage;
};

} // namespace Sampler
