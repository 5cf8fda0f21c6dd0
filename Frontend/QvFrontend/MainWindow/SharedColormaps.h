// One X colormap for all windows of a kind.

#pragma once

#include <juce_core/juce_core.h>

namespace Sampler
{

/// JUCE makes a colormap for every window, menu and tooltip, and frees none: each takes some 30 KB in the X server.
/// While any of these exists, windows share theirs. Message thread only.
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
