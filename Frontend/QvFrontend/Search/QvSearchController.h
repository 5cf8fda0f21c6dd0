// Searches the library and fills the search page.

#pragma once

#include "Frontend/Controller.h"
#include "QvFrontend/QvControllerBubblingNode.h"

namespace Sampler
{

class QvSamplerModel;
class QvSearchView;
class QvShopModel;

class QvSearchController : public Controller, public QvControllerBubblingNode
{
public:
    explicit QvSearchController(MasterController& masterController);

    void bind(QvSearchView& searchView, QvSamplerModel& samplerModel, QvShopModel& shopModel);
    void performSearch(const std::string& text);
};

} // namespace Sampler
