// The base class of the rows of the articulation map. The user can drop instruments, articulations and presets on a
// row.

#pragma once

#include "Frontend/RunAndReport.h"
#include "QvFrontend/ArticulationMap/Dragging/QvArticulationMapDropTarget.h"
#include "QvFrontend/Toolkit/Tree/QvTreeViewItem.h"

namespace Sampler
{

class MapItemView : public QvTreeViewItem, public QvArticulationMapDropTarget
{
public:
    using QvArticulationMapDropTarget::QvArticulationMapDropTarget;

    bool isInterestedInDragSource(const DragDetails& details) override { return isInterestedInDrag(details); }

    void itemDropped(const DragDetails& details, int insertIndex) override
    {
        runAndReport("Load error", "Error while loading instrument", [&] { handleItemDropped(details, insertIndex); });
    }
};

} // namespace Sampler
