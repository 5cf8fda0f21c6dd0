// The invisible root of the tree on the search page. Its sub-items are the search results.

#pragma once

#include "QvFrontend/Toolkit/Tree/QvTreeViewItem.h"

namespace Sampler
{

class QvInvisibleTreeViewRootItem : public QvTreeViewItem
{
public:
    juce::String getUniqueName() const override { return "Root"; }
    int getItemHeight() const override { return 1; }
    bool mightContainSubItems() override { return true; }
};

} // namespace Sampler
