// Updates the offline page of the shop when the connection changes. If the user clicks the button on this page, checks
// the connection again.

#pragma once

#include "Frontend/Controller.h"

namespace Sampler
{

class QvSamplerModel;
class QvShopOfflineView;

class QvShopOfflineController : public Controller
{
public:
    using Controller::Controller;

    void bind(QvShopOfflineView& offlineView, QvSamplerModel& samplerModel);

private:
    void onOnlineStatusChange();
    void onRecheckButton();

    QvShopOfflineView* view = nullptr;
    QvSamplerModel* model = nullptr;
};

} // namespace Sampler
