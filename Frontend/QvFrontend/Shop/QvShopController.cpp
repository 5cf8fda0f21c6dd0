#include "QvFrontend/Shop/QvShopController.h"

#include "QvFrontend/Shop/QvShopView.h"

namespace Sampler
{

QvShopController::QvShopController(MasterController& masterController, QvControllerBubblingNode* parentNode)
    : Controller(masterController), QvControllerBubblingNode(parentNode)
{
}

void QvShopController::bind(QvShopView& shopView, QvSamplerModel&)
{
    view = &shopView;
}

void QvShopController::onMainShopButton()
{
    view->browserView.currentPage = QvBrowserView::Page::start;
}

void QvShopController::onMyLicensesButton()
{
    view->browserView.currentPage = QvBrowserView::Page::licences;
}

void QvShopController::onUserAccount()
{
    view->browserView.currentPage = QvBrowserView::Page::account;
}

void QvShopController::onNonShopViewButton()
{
    view->browserView.currentPage = QvBrowserView::Page::blank;
}

} // namespace Sampler
