// Lets several windows share one X11 colormap, which saves memory in the X server.

#pragma once

#include <juce_core/juce_core.h>

namespace Sampler
{

/// JUCE creates a colormap for every window, menu and tooltip, and never frees it. Each colormap uses about 30 KB in
/// the X server. While an object of this class exists, all windows with the same X11 visual use the same colormap.
/// Message thread only.
class SharedColormaps
{
public:
    SharedColormaps();
    ~SharedColormaps();

private:
    class Table;
    juce::SharedResourcePointer<Table> table;
};

} // namespace Sampler
