// Keeps the offline page's texts in step with the online status, and tries again when the user asks.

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
