// What the row of an articulation shows and reports.

#pragma once

#include "QvBackend/ModelTree/KeySet.h"
#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"
#include "QvFrontend/ArticulationMap/Items/ChildItemState.h"

namespace Sampler
{

/// The row also writes `switchValue`.
struct QvArticulationItemState : ChildItemState
{
    juce::MemoryBlock getDragDescription() const override
    {
        return describeDrag(instrumentModel.lock().get(), articulationModel.lock().get());
    }

    /// Raised before the list of switch values opens. The controller answers with those that can't be chosen.
    ListenerCollection<> beforePopupEvents;
    KeySet takenSwitchValues;

    std::weak_ptr<const QvArticulationModel> articulationModel;
};

} // namespace Sampler
