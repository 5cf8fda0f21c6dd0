// The root item of the articulation map. It handles drops between the instruments and below them.
//
// The root item has no content, and its row lies outside the visible area. But if the window has a fractional scale,
// such as 1.25, a thin part of the row is visible. So the item paints nothing.

#pragma once

#include "QvFrontend/ArticulationMap/Items/MapItemView.h"

namespace Sampler
{

class QvArticulationMapRootItem : public MapItemView
{
    using enum DragAndDropDataType;

public:
    QvArticulationMapRootItem() : MapItemView({instrument, articulation, libraryInstrument, libraryArticulations}) {}

    bool mightContainSubItems() override { return true; }
};

} // namespace Sampler
