// Calculates where the header, the buttons and the current page are in the window.

#pragma once

#include <juce_graphics/juce_graphics.h>

#include <array>

namespace Sampler
{

struct MainLayout
{
    juce::Rectangle<int> header, separator, downloadsButton, page;
    /// The order is Library, Performance, Mixer, Options, Store, My Licenses.
    std::array<juce::Rectangle<int>, 6> pageButtons;
    /// The list of loaded instruments. Its width is 0 if it is hidden.
    juce::Rectangle<int> articulationMap;
};

MainLayout layOutMainView(int width, int height, bool showArticulationMap);

} // namespace Sampler
