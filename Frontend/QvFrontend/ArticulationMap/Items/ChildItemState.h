// What the rows of articulations and of poly-map presets both show and report.

#pragma once

#include "QvFrontend/ArticulationMap/Items/MapItemState.h"

namespace Sampler
{

struct ChildItemState : MapItemState
{
    enum MenuItem
    {
        purge = 1,
        duplicate = 2,
        remove = 4,
        transposeUp,
        transposeDown,
        keyRangeLowUp,
        keyRangeLowDown,
        keyRangeHighUp,
        keyRangeHighDown
    };

    /// A note, a controller value or a program counted from 0.
    Property<int> switchValue;
    /// The instrument's, which is shown in place of a switch that is a channel.
    Property<int> midiChannel;
    /// It sounds.
    Property<bool> active{true};
    /// False while it preloads.
    Property<bool> visible{true};
};

} // namespace Sampler
