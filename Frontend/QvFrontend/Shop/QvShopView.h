// The shop page. It shows either the web shop or the reason why the shop isn't available.

#pragma once

#include "QvFrontend/Shop/QvBrowserView.h"
#include "QvFrontend/Shop/QvShopOfflineView.h"

namespace Sampler
{

class QvShopView : public juce::Component
{
public:
    QvShopView();

    /// Also shows either the offline page or the browser, depending on `showOfflinePage`. While the browser is hidden,
    /// it contains a blank page instead of the shop.
    void resized() override;

    QvShopOfflineView offlineView;
    QvBrowserView browserView;
    /// If you change this, call resized() afterwards.
    bool showOfflinePage = true;
};

} // namespace Sampler
