// Draws the images from Assets.h, and shows them on buttons.

#pragma once

#include "QvFrontend/Toolkit/Images/Assets.h"

namespace Sampler
{

/// Draws the image in the centre of `area`, and shrinks it if it doesn't fit.
void drawFitted(juce::Graphics& graphics, const juce::Drawable& image, juce::Rectangle<int> area);

struct ButtonImages
{
    Asset normal, over, down;
    juce::Colour overTint{}, downTint{};
};

void setImages(juce::ImageButton& button, const ButtonImages& images);

} // namespace Sampler
