// The shop page: the web shop, or the reason why it can't be shown.

#pragma once

#include "QvFrontend/Shop/QvBrowserView.h"
#include "QvFrontend/Shop/QvShopOfflineView.h"

namespace Sampler
{

class QvShopView : public juce::Component
{
public:
    QvShopView();

    /// With the offline page up it also loads the blank page.
    void resized() override;

    QvShopOfflineView offlineView;
    QvBrowserView browserView;
    /// Takes effect at the next layout.
    bool showOfflinePage = true;
};

} // namespace Sampler
