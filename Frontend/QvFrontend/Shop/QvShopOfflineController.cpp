#include "QvFrontend/Shop/QvShopOfflineController.h"

#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvBackend/Shop/QvShopModel.h"
#include "QvFrontend/Shop/QvShopOfflineView.h"

namespace Sampler
{

void QvShopOfflineController::bind(QvShopOfflineView& offlineView, QvSamplerModel& samplerModel)
{
    view = &offlineView;
    model = &samplerModel;
    addComponentChangeListener(view->recheckButton, [this] { onRecheckButton(); });
    addModelChangeHandler(model->getShopModel().onlineStatusChanged, &QvShopOfflineController::onOnlineStatusChange,
                          true);
}

void QvShopOfflineController::onOnlineStatusChange()
{
    const auto& shop = model->getShopModel();
    view->noInternetConnection = !shop.isConnectedToTheInternet();
    view->browserCannotStart = !shop.browserCanBeStarted();
    view->serviceResponsesInvalid = !shop.shopServiceResponsesAreValid();
    view->repaint();
}

void QvShopOfflineController::onRecheckButton()
{
    auto& shop = model->getShopModel();
    shop.updateOnlineStatus();
    shop.afterOnlineCheck(weakCallback(
        [this]
        {
            if (model->getShopModel().isConnectedToTheInternet())
                model->updateLibrary();
        }));
}

} // namespace Sampler
