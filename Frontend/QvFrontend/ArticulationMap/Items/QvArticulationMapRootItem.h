// The hidden root item of the articulation map. It handles drops between the instruments and below them.
//
// It paints nothing, because a thin part of it is visible if the window has a fractional scale, such as 1.25.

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
