// The state that is shared by the controller and the view of a preset's row.

#pragma once

#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"
#include "QvFrontend/ArticulationMap/Items/ChildItemState.h"

namespace Sampler
{

struct QvPolyMapPresetItemState : ChildItemState
{
    juce::MemoryBlock getDragDescription() const override
    {
        return describeDrag(instrumentModel.lock().get(), polyMapPresetModel.lock().get());
    }

    std::weak_ptr<const QvPolyMapPresetModel> polyMapPresetModel;
};

} // namespace Sampler
