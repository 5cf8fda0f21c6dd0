// The logo at the left of the header bar.

#pragma once

#include "QvFrontend/Toolkit/Images/ShowingImages.h"

namespace Sampler
{

class QvLogo : public juce::Component
{
public:
    QvLogo() : Component("Logo") {}

    void paint(juce::Graphics& graphics) override { drawFitted(graphics, *image, getLocalBounds()); }

private:
    const std::unique_ptr<juce::Drawable> image = Assets::createDrawable(Asset::logo);
};

} // namespace Sampler
