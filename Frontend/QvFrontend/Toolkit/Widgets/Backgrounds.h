// Components that only fill their area.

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

/// The middle colour lies at a third of the width, and the right one fills the last third.
class QvLinearGradientComponent : public juce::Component
{
public:
    QvLinearGradientComponent(juce::Colour left, juce::Colour middle, juce::Colour right);

    void paint(juce::Graphics&) override;

private:
    juce::Colour leftColour, middleColour, rightColour;
};

/// The background picture, centred, and shrunk if it doesn't fit.
class QvBackgroundPictureGradientComponent : public juce::Component
{
public:
    QvBackgroundPictureGradientComponent();

    void paint(juce::Graphics&) override;

private:
    juce::Image backgroundImage;
};

} // namespace Sampler
