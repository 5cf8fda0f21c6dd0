// The state that is shared by the controller and the view of an articulation's row.

#pragma once

#include "QvBackend/ModelTree/KeySet.h"
#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"
#include "QvFrontend/ArticulationMap/Items/ChildItemState.h"

namespace Sampler
{

/// The user can edit `switchValue` in the row. The controller then copies the new value to the articulation.
struct QvArticulationItemState : ChildItemState
{
    juce::MemoryBlock getDragDescription() const override
    {
        return describeDrag(instrumentModel.lock().get(), articulationModel.lock().get());
    }

    /// Triggered before the list of switch values opens. The controller then updates `takenSwitchValues`, the values
    /// that the user can't choose.
    ListenerCollection<> beforePopupEvents;
    KeySet takenSwitchValues;

    std::weak_ptr<const QvArticulationModel> articulationModel;
};

} // namespace Sampler
