// The shapes from which the images of the user interface are drawn.

#pragma once

#include "QvFrontend/Toolkit/Images/Assets.h"

namespace Sampler
{

struct Drawing
{
    struct Shape
    {
        juce::Path outline;
        juce::FillType fill;
    };

    juce::Rectangle<float> bounds;
    /// From back to front.
    std::vector<Shape> shapes;
};

Drawing makeDrawing(Asset asset);

} // namespace Sampler
