// The state that is shared by the controller and the view of an instrument's row.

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

    /// The user can edit `midiChannel` and `omni` in the row. The controller then copies the new values to the
    /// instrument.
    Property<int> midiChannel{1};
    Property<bool> omni;

    /// An index into the palette of instrument colours, see QvLookAndFeel::getPaletteColour().
    Property<int> colour;
    Property<bool> loading;
};

} // namespace Sampler
