// Loads the web pages of the shop. If this isn't possible, shows the reason.

#pragma once

#include "QvFrontend/Shop/QvBrowserController.h"
#include "QvFrontend/Shop/QvShopOfflineController.h"

namespace Sampler
{

class QvShopView;

class QvShopController : public Controller, public QvControllerBubblingNode
{
public:
    QvShopController(MasterController& masterController, QvControllerBubblingNode* parentNode);

    void bind(QvShopView& shopView, QvSamplerModel& samplerModel);
    /// Loads the start page again at every click, so that the user can return to this page or try again after an error.
    void onMainShopButton();
    /// Updates the library, and then shows the page with the user's licences. If the user opens another page in the
    /// meantime, the licences aren't shown.
    void onMyLicensesButton();
    void onUserAccount();
    /// Call this if the user opens a page that doesn't belong to the shop. Replaces the web page with a blank page.
    void onNonShopViewButton();

private:
    void onConnectionStatusChanged();
    /// If the page can't be loaded, shows the reason instead.
    void showPage(QvBrowserView::Page page, const std::string& address);
    void showAwaitedLicences();
    void stopWaitingForLicences();

    QvBrowserController bridge;
    QvShopOfflineController offlineController;
    QvSamplerModel* model = nullptr;
    QvShopView* view = nullptr;
    bool isWaitingForLicences = false;
};

} // namespace Sampler
