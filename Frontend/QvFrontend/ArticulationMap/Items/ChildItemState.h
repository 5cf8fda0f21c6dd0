// The base class for the state of a row that shows an articulation or a preset in the articulation map.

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

    /// The value that activates the articulation or preset: a key, a controller value or a program number. The first
    /// program has the number 0.
    Property<int> switchValue;
    /// The MIDI channel of the instrument. The row shows it instead of `switchValue` if the articulations are switched
    /// by MIDI channel.
    Property<int> midiChannel;
    /// True if the articulation or preset is active, which means that it plays incoming notes.
    Property<bool> active{true};
    /// False while samples are being preloaded. The row then shows only the title.
    Property<bool> visible{true};
};

} // namespace Sampler
