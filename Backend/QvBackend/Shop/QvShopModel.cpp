#include "QvBackend/Shop/QvShopModel.h"

#include "QvBackend/QvBackendConstants.h"
#include "QvBackend/User/QvUserContextModel.h"

namespace Sampler
{
namespace
{

using namespace QvBackendConstants::Online::Defaults;

std::string userAddressOr(std::string (QvUserContextModel::*getAddress)() const, const char* builtIn)
{
    const auto address = (QvUserContextModel::getInstance().*getAddress)();
    return address.empty() ? builtIn : address;
}

} // namespace

QvShopModel::QvShopModel()
    : startPageURL(userAddressOr(&QvUserContextModel::getShopStartPageURL, SHOP_START_PAGE_URL)),
      webServiceBaseURL(userAddressOr(&QvUserContextModel::getWebServiceBaseURL, WEB_SERVICE_BASE_URL)),
      approvedJavascriptBaseURL(
          userAddressOr(&QvUserContextModel::getApprovedJavascriptBaseURL, APPROVED_JAVASCRIPT_BASE_URL)),
      approvedResourceBaseURL(
          userAddressOr(&QvUserContextModel::getApprovedResourceBaseURL, APPROVED_RESOURCE_BASE_URL))
{
}

} // namespace Sampler
