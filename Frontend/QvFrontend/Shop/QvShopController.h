// Decides what the shop page shows.

#pragma once

#include "Frontend/Controller.h"
#include "QvFrontend/QvControllerBubblingNode.h"

namespace Sampler
{

class QvSamplerModel;
class QvShopView;

class QvShopController : public Controller, public QvControllerBubblingNode
{
public:
    QvShopController(MasterController& masterController, QvControllerBubblingNode* parentNode);

    void bind(QvShopView& shopView, QvSamplerModel& samplerModel);
    void onMainShopButton();
    void onMyLicensesButton();
    void onUserAccount();
    /// Another page is about to be shown.
    void onNonShopViewButton();

private:
    QvShopView* view = nullptr;
};

} // namespace Sampler
