// Decides what the shop page shows.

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
    /// Each press loads the page anew: it is also the way back to it, and the second try.
    void onMainShopButton();
    /// The page follows when the library is up to date, unless another has been asked for by then.
    void onMyLicensesButton();
    void onUserAccount();
    /// Another page is about to be shown.
    void onNonShopViewButton();

private:
    void onConnectionStatusChanged();
    /// Or the reason why it can't be loaded.
    void showPage(QvBrowserView::Page page, const std::string& address);
    void showAwaitedLicences();
    void forgetLicences();

    QvBrowserController bridge;
    QvShopOfflineController offlineController;
    QvSamplerModel* model = nullptr;
    QvShopView* view = nullptr;
    bool areLicencesAwaited = false;
};

} // namespace Sampler
