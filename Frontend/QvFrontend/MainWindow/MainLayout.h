// Where the parts of the main view lie.

#pragma once

#include <juce_graphics/juce_graphics.h>

#include <array>

namespace Sampler
{

struct MainLayout
{
    juce::Rectangle<int> header, separator, downloadsButton, page;
    /// Library, Performance, Mixer, Options, Store, My Licenses.
    std::array<juce::Rectangle<int>, 6> pageButtons;
    /// Without width when it isn't shown.
    juce::Rectangle<int> articulationMap;
};

MainLayout layOutMainView(int width, int height, bool showArticulationMap);

} // namespace Sampler
