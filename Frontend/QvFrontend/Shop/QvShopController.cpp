#include "QvFrontend/Shop/QvShopController.h"

#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvBackend/Shop/QvShopModel.h"
#include "QvFrontend/Shop/QvShopView.h"

namespace Sampler
{

using Page = QvBrowserView::Page;

QvShopController::QvShopController(MasterController& masterController, QvControllerBubblingNode* parentNode)
    : Controller(masterController),
      QvControllerBubblingNode(parentNode),
      bridge(masterController, this),
      offlineController(masterController)
{
}

void QvShopController::bind(QvShopView& shopView, QvSamplerModel& samplerModel)
{
    view = &shopView;
    model = &samplerModel;
    bridge.bind(*model, view->browserView);
    offlineController.bind(view->offlineView, *model);
    addModelChangeHandler(model->getShopModel().onlineStatusChanged, &QvShopController::onConnectionStatusChanged,
                          true);
}

void QvShopController::onConnectionStatusChanged()
{
    view->showOfflinePage = !model->getShopModel().isFullyOnline();
    view->resized();
}

void QvShopController::showPage(Page page, const std::string& address)
{
    if (view->browserView.currentPage != page)
        bridge.loadPage(address);
    view->browserView.currentPage = page;
}

void QvShopController::onMainShopButton()
{
    showPage(Page::start, model->getShopModel().startPageURL.get());
}

void QvShopController::onUserAccount()
{
    showPage(Page::account, model->getShopModel().myAccountPageURL.get());
}

void QvShopController::onMyLicensesButton()
{
    auto& shop = model->getShopModel();
    shop.updateOnlineStatus();
    if (shop.isFullyOnline())
    {
        model->updateLibrary();
        showPage(Page::licences, shop.myLicensesPageURL.get());
    }
    view->browserView.currentPage = Page::licences;
}

void QvShopController::onNonShopViewButton()
{
    if (view->browserView.currentPage != Page::blank)
        view->browserView.loadBlankPage();
}

} // namespace Sampler
