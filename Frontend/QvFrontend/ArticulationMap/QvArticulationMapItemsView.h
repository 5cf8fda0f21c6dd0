// The list of loaded instruments with their articulations and presets.

#pragma once

#include "QvFrontend/ArticulationMap/Items/QvArticulationMapRootItem.h"
#include "QvFrontend/Toolkit/Tree/QvTreeView.h"

namespace Sampler
{

class QvArticulationMapItemsView : public QvTreeView
{
public:
    QvArticulationMapItemsView()
    {
        setRootItem(&root);
        setRootItemVisible(false);
    }

    ~QvArticulationMapItemsView() override { setRootItem(nullptr); }

    QvArticulationMapRootItem root;
};

} // namespace Sampler
