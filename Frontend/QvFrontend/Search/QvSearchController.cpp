#include "QvFrontend/Search/QvSearchController.h"

namespace Sampler
{

QvSearchController::QvSearchController(MasterController& masterController)
    : Controller(masterController), QvControllerBubblingNode(nullptr)
{
}

void QvSearchController::bind(QvSearchView&, QvSamplerModel&, QvShopModel&) {}

void QvSearchController::performSearch(const std::string&) {}

} // namespace Sampler
