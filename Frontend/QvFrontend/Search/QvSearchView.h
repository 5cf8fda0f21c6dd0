// The page that lists the installed instruments that match the text in the search box.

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

    /// Not visible, because the player doesn't search online.
    QvSearchOnlineResults onlineResults;
    /// Contains one sub-item for each instrument that was found.
    QvInvisibleTreeViewRootItem results;
    QvTreeView resultTree;
    /// Shown at the top of the list if there are no results.
    QvLabel noResultsLabel{"NoResults"};
};

} // namespace Sampler
