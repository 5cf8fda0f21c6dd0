// The hidden item above the instruments' rows, which receives what is dropped between and below them. It paints nothing:
// at a fractional scale a part of its row is seen.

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
