// The page that lists what a search has found.

#pragma once

#include "QvFrontend/Search/QvInvisibleTreeViewRootItem.h"
#include "QvFrontend/Search/QvSearchOnlineResults.h"
#include "QvFrontend/Toolkit/Tree/QvTreeView.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

class QvSearchView : public juce::Component
{
public:
    QvSearchView();

    void paint(juce::Graphics& g) override;
    void resized() override;

    /// It has no place on the page: nothing searches online.
    QvSearchOnlineResults onlineResults;
    /// A sub-item for each hit.
    QvInvisibleTreeViewRootItem results;
    QvTreeView resultTree;
    /// Stands where the first result would be.
    QvLabel noResultsLabel{"NoResults"};
};

} // namespace Sampler
