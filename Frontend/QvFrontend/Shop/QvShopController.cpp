#include "QvFrontend/Shop/QvShopController.h"

#include "QvBackend/Library/QvLibraryUpdater.h"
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
    forgetLicences();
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
    areLicencesAwaited = true;
    onLoadingStateChanged(true);

    auto& shop = model->getShopModel();
    const auto show = weakCallback([this] { showAwaitedLicences(); });
    const auto updateFirst = [this, show]
    {
        if (model->getShopModel().isFullyOnline())
            juce::SharedResourcePointer<QvLibraryUpdater>()->update([show](bool) { show(); });
        else
            show();
    };
    shop.updateOnlineStatus();
    shop.afterOnlineCheck(weakCallback(updateFirst));
}

void QvShopController::showAwaitedLicences()
{
    const auto& shop = model->getShopModel();
    if (areLicencesAwaited && shop.isFullyOnline())
        showPage(Page::licences, shop.myLicensesPageURL.get());
    else if (areLicencesAwaited)
        view->browserView.currentPage = Page::licences;
    forgetLicences();
}

void QvShopController::forgetLicences()
{
    if (std::exchange(areLicencesAwaited, false))
        onLoadingStateChanged(false);
}

void QvShopController::onNonShopViewButton()
{
    forgetLicences();
    if (view->browserView.currentPage != Page::blank)
        view->browserView.loadBlankPage();
}

} // namespace Sampler
