// Every image of the user interface. They are drawn by us, as shapes.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

enum class Asset
{
    triangle_arrow_up,
    triangle_arrow_down,
};

namespace Assets
{

/// Sharp at any scale.
std::unique_ptr<juce::Drawable> createDrawable(Asset asset);

/// With `colour` in place of black.
std::unique_ptr<juce::Drawable> createDrawable(Asset asset, juce::Colour colour);

} // namespace Assets
} // namespace Sampler
