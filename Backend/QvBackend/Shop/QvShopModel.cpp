#include "QvBackend/Shop/QvShopModel.h"

#include "Backend/Net/RESTUtils.h"
#include "Backend/Net/WebAddress.h"
#include "Backend/Net/WebUtils.h"
#include "Backend/Strings/StringUtils.h"
#include "QvBackend/Shop/QvOnlineLibraryContent.h"
#include "QvBackend/Shop/QvShopError.h"
#include "QvBackend/Shop/QvShopServiceAPIPath.h"
#include "QvBackend/User/QvUserContextModel.h"

#include <algorithm>

namespace Sampler
{
namespace
{

using namespace QvBackendConstants::Online::Defaults;
using namespace QvShopServiceAPIPath;

constexpr auto INTEGRATION_ERROR = "Integration Error";
constexpr auto NOT_ONLINE = "Not Online";

std::string userAddressOr(std::string (QvUserContextModel::*getAddress)() const, const char* builtIn)
{
    const auto address = (QvUserContextModel::getInstance().*getAddress)();
    return address.empty() ? builtIn : address;
}

FormFields withKey(FormFields fields)
{
    fields["api_key"] = QvUserContextModel::getInstance().getAPIKey();
    return fields;
}

FormFields makePositionFields(const std::string& instrumentId, const std::string& micPositionId)
{
    return {{"instrument_id", instrumentId}, {"mic_position_id", micPositionId}};
}

bool reportsError(const JSONData& answer)
{
    const auto error = answer.getValue("error", "false");
    return error != "false" && error != "0" && error != "null";
}

} // namespace

struct QvShopModel::ServiceCall
{
    const char* path;
    FormFields fields;
    /// The error message if the service can't be reached, or if its response can't be read.
    const char* transportFailure;
    /// If the service reports an error, this text is shown before the service's own message.
    const char* serviceError;
    const char* serviceErrorTitle = INTEGRATION_ERROR;
    std::stop_token stop = {};
};

QvShopModel::QvShopModel()
    : startPageURL(userAddressOr(&QvUserContextModel::getShopStartPageURL, SHOP_START_PAGE_URL)),
      myLicensesPageURL(userAddressOr(&QvUserContextModel::getMyLicensesPageURL, MY_LICENSES_PAGE_URL)),
      myAccountPageURL(userAddressOr(&QvUserContextModel::getMyAccountPageURL, MY_ACCOUNT_PAGE_URL)),
      webServiceBaseURL(userAddressOr(&QvUserContextModel::getWebServiceBaseURL, WEB_SERVICE_BASE_URL)),
      approvedJavascriptBaseURL(
          userAddressOr(&QvUserContextModel::getApprovedJavascriptBaseURL, APPROVED_JAVASCRIPT_BASE_URL)),
      approvedResourceBaseURL(
          userAddressOr(&QvUserContextModel::getApprovedResourceBaseURL, APPROVED_RESOURCE_BASE_URL)),
      onlineCheckDisabled(QvUserContextModel::getInstance().disableOnlineCheck()),
      onlineCheckURL(userAddressOr(&QvUserContextModel::getOnlineCheckURL, ONLINE_CHECK_URL))
{
    beginOnlineCheck();
}

std::vector<std::string> QvShopModel::getApprovedAddresses() const
{
    return {startPageURL.get(), myLicensesPageURL.get(), myAccountPageURL.get(), approvedJavascriptBaseURL.get(),
            approvedResourceBaseURL.get()};
}

bool QvShopModel::isApproved(const std::string& address) const
{
    return std::ranges::any_of(getApprovedAddresses(),
                               [&](const auto& approved) { return haveSameOrigin(address, approved); });
}

void QvShopModel::setFlag(Flag flag, bool isSet)
{
    const auto before = isSet ? onlineStatus.fetch_or(flag) : onlineStatus.fetch_and(static_cast<std::uint8_t>(~flag));
    if (((before & flag) != 0) != isSet)
        onlineStatusChanged.notify();
}

void QvShopModel::updateOnlineConnectionStatus(std::stop_token stop)
{
    if (onlineCheckDisabled.get())
        return;

    const bool isAvailable = WebUtils::webResourceIsAvailable(onlineCheckURL.get(), stop);
    if (!stop.stop_requested())
        setFlag(NO_CONNECTION, !isAvailable);
}

void QvShopModel::beginOnlineCheck()
{
    if (onlineCheckDisabled.get())
        return;

    onlineCheck.start([address = onlineCheckURL.get()](const std::stop_token& stop)
                      { return WebUtils::webResourceIsAvailable(address, stop); },
                      [this](std::future<bool> isAvailable) { setFlag(NO_CONNECTION, !isAvailable.get()); });
}

void QvShopModel::updateOnlineStatus()
{
    onlineStatusChanged.notify();
    setBrowserCanBeStarted(true);
    beginOnlineCheck();
}

std::unique_ptr<JSONData> QvShopModel::call(const ServiceCall& request)
{
    std::unique_ptr<JSONData> answer;
    try
    {
        answer = RESTUtils::callService({.url = webServiceBaseURL.get() + request.path,
                                         .form = withKey(request.fields),
                                         .approvedAddresses = getApprovedAddresses(),
                                         .stop = request.stop});
    }
    catch (const RESTCallError&)
    {
        if (!request.stop.stop_requested())
            setServiceResponseSuccess(false);
        std::throw_with_nested(QvShopError(INTEGRATION_ERROR, request.transportFailure));
    }

    if (reportsError(*answer))
    {
        setServiceResponseSuccess(false);
        throw QvShopError(request.serviceErrorTitle, request.serviceError + answer->getValue("message", ""));
    }
    return answer;
}

std::unique_ptr<JSONData> QvShopModel::lookUp(const ServiceCall& request)
{
    if (!isConnectedToTheInternet())
        return nullptr;

    auto answer = call(request);
    setServiceResponseSuccess(true);
    return answer;
}

std::unique_ptr<QvOnlineLibraryContent>
QvShopModel::getUserOnlineLibraryContent(const std::vector<QvInstalledInstrumentEntry>& installedInstruments,
                                         std::stop_token stop)
{
    if (!isConnectedToTheInternet())
        throw QvNotOnlineError(NOT_ONLINE, NOT_ONLINE);

    const auto answer = call({.path = PURCHASED,
                              .fields = {{"installed_instruments", toJSONArrays(installedInstruments)}},
                              .transportFailure = "Cannot retrieve online content.",
                              .serviceError = "Cannot retrieve metadata online content. Service returned error: ",
                              .stop = std::move(stop)});
    auto content = std::make_unique<QvOnlineLibraryContent>(answer->getData());
    if (!content->isValid())
        throw QvShopError(INTEGRATION_ERROR, "Cannot retrieve online content. Service returned invalid content.");

    setServiceResponseSuccess(true);
    return content;
}

HttpRequest QvShopModel::getMetadataDownloadURL(const std::string& instrumentId, const std::string& micPositionId) const
{
    if (!isConnectedToTheInternet())
        throw QvNotOnlineError(NOT_ONLINE, "Cannot get the metadata download url. The sampler is offline.");

    return {.url = webServiceBaseURL.get() + GET_METADATA_DOWNLOAD_URL,
            .form = withKey(makePositionFields(instrumentId, micPositionId)),
            .approvedAddresses = getApprovedAddresses()};
}

std::string QvShopModel::getSamplesDownloadURL(const std::string& instrumentId, const std::string& micPositionId,
                                               std::stop_token stop)
{
    if (!isConnectedToTheInternet())
        throw QvNotOnlineError(NOT_ONLINE, "Cannot get the samples download url. The sampler is offline.");

    const auto answer = call({.path = GET_SAMPLES_DOWNLOAD_URL,
                              .fields = makePositionFields(instrumentId, micPositionId),
                              .transportFailure = "Cannot retrieve samples URL.",
                              .serviceError = "Cannot retrieve samples URL. Service returned error: ",
                              .stop = std::move(stop)});
    auto address = answer->getValue("download_url", "");
    setServiceResponseSuccess(!address.empty());
    if (address.empty())
        throw QvShopError(INTEGRATION_ERROR, "Cannot retrieve samples URL. Empty URL returned from service.");
    return address;
}

std::unique_ptr<JSONData> QvShopModel::getSearchResultsJSON(const std::string& query)
{
    return lookUp({.path = SEARCH,
                   .fields = {{"query", query}},
                   .transportFailure = "Cannot perform online search.",
                   .serviceError = "Service returned error: "});
}

std::unique_ptr<JSONData> QvShopModel::getSimilarJSON(const std::string& collectionId)
{
    return lookUp({.path = SIMILAR,
                   .fields = {{"collection_id", collectionId}},
                   .transportFailure = "Cannot perform online similar lookup.",
                   .serviceError = "",
                   .serviceErrorTitle = "Similar Collections Integration Error"});
}

std::string toJSONArrays(const std::vector<QvInstalledInstrumentEntry>& installedInstruments)
{
    std::vector<std::string> pairs;
    for (const auto& [instrumentId, version] : installedInstruments)
        pairs.push_back(StringUtils::concat("[", instrumentId, ", ", version, "]"));
    return "[" + StringUtils::join(pairs, ", ") + "]";
}

} // namespace Sampler
