/*
 * Decides for each shop button whether a web page is loaded or the offline page gives the reason
 * why not. The buttons lead to showPage(), which first brings the offline page up to date and then
 * loads the address through `bridge`. The licences take a longer way: an online check, a library
 * update and then showAwaitedLicences(). Meanwhile `isWaitingForLicences` is set, and opening
 * another page clears it. Call bind() first, because the other methods use `view` and `model`.
 */
#include "QvFrontend/Shop/QvShopController.h"

#include "Backend/Net/HttpClient.h"
#include "Backend/Net/WebAddress.h"
#include "QvBackend/Library/QvLibraryUpdater.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvBackend/Shop/QvShopModel.h"
#include "QvFrontend/Shop/QvShopView.h"

namespace Sampler
{

using Page = QvBrowserView::Page;

namespace
{

/// Returns false for the built-in addresses, because they don't lead to a real shop.
bool isSet(const std::string& address)
{
    return isWebAddress(address) && !hasExampleHost(address);
}

} // namespace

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
    view->showOfflinePage = view->offlineView.isShopMissing() || !model->getShopModel().isFullyOnline();
    view->resized();
}

void QvShopController::showPage(Page page, const std::string& address)
{
    stopWaitingForLicences();
    // This has to come before onConnectionStatusChanged(), which combines it with the online
    // status into `showOfflinePage`.
    view->offlineView.setShopMissing(!isSet(address));
    onConnectionStatusChanged();
    if (!view->showOfflinePage)
        bridge.loadPage(address);
    // This is set even if the offline page is shown, so the controller still knows which page the
    // user chose.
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
    if (!isSet(shop.myLicensesPageURL.get()))
        return showPage(Page::licences, shop.myLicensesPageURL.get());

    isWaitingForLicences = true;
    onLoadingStateChanged(true);
    view->offlineView.setShopMissing(false);
    view->browserView.browser.showLoading(true);

    // If the controller is destroyed during the check or the update, the weak callbacks do
    // nothing.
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
    // showPage() isn't called while offline, but the page still counts as opened.
    if (isWaitingForLicences && shop.isFullyOnline())
        showPage(Page::licences, shop.myLicensesPageURL.get());
    else if (isWaitingForLicences)
        view->browserView.currentPage = Page::licences;
    stopWaitingForLicences();
}

void QvShopController::stopWaitingForLicences()
{
    // Resetting the flag here makes further calls harmless, such as the second one after
    // showPage().
    if (!std::exchange(isWaitingForLicences, false))
        return;
    view->browserView.browser.showLoading(false);
    onLoadingStateChanged(false);
}

void QvShopController::onNonShopViewButton()
{
    stopWaitingForLicences();
    if (view->browserView.currentPage != Page::blank)
        view->browserView.loadBlankPage();
}

} // namespace Sampler
