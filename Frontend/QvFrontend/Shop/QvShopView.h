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

    /// If the offline page is visible, also replaces the web page with the blank page.
    void resized() override;

    QvShopOfflineView offlineView;
    QvBrowserView browserView;
    /// If you change this, call resized() afterwards.
    bool showOfflinePage = true;
};

} // namespace Sampler
