// What the row of an instrument shows and reports.

#pragma once

#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"
#include "QvFrontend/ArticulationMap/Items/MapItemState.h"

namespace Sampler
{

struct QvInstrumentItemState : MapItemState
{
    enum MenuItem
    {
        remove = 1,
        useKeySwitches,
        useCCSwitches,
        useProgramChanges,
        transposeUp,
        transposeDown
    };

    juce::MemoryBlock getDragDescription() const override { return describeDrag(instrumentModel.lock().get()); }

    /// The row also writes these two.
    Property<int> midiChannel{1};
    Property<bool> omni;

    /// An index into the palette.
    Property<int> colour;
    Property<bool> loading;
};

} // namespace Sampler
