#include "QvFrontend/Shop/QvShopView.h"

namespace Sampler
{

QvShopView::QvShopView() : Component("Shop")
{
    addChildComponent(offlineView);
    addChildComponent(browserView);
}

void QvShopView::resized()
{
    offlineView.setBounds(getLocalBounds());
    browserView.setBounds(getLocalBounds());
    offlineView.setVisible(showOfflinePage);
    browserView.setVisible(!showOfflinePage);
    if (showOfflinePage)
        browserView.loadBlankPage();
}

} // namespace Sampler
