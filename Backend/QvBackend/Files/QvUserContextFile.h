// "User.json", which contains the user's API key for the shop, and the key that opens encrypted instruments. It can
// also replace the addresses of the shop and the web service.

#pragma once

#include "Backend/JSON/JSONFile.h"

namespace Sampler
{

namespace QvUserContextJSONPath
{
inline constexpr auto ROOT_NODE__FILE_FORMAT_VERSION_FIELD = "fileFormatVersion";
inline constexpr auto ROOT_NODE__API_KEY_FIELD = "apiKey";
inline constexpr auto ROOT_NODE__SYSTEM_NAME_FIELD = "systemName";
inline constexpr auto ROOT_NODE__COMMANDER_PORT_FIELD = "commanderPort";
inline constexpr auto ROOT_NODE__BROWSER_REMOTE_DEBUGGING_PORT_FIELD = "browserRemoteDebuggingPort";
inline constexpr auto ROOT_NODE__DISABLE_BROWSER_PROXY_CHECK_FIELD = "disableBrowserProxyCheck";
inline constexpr auto ROOT_NODE__SHOP_START_PAGE_URL_FIELD = "shopStartPageURL";
inline constexpr auto ROOT_NODE__MY_LICENSES_PAGE_URL_FIELD = "myLicensesPageURL";
inline constexpr auto ROOT_NODE__MY_ACCOUNT_PAGE_URL_FIELD = "myAccountPageURL";
inline constexpr auto ROOT_NODE__WEB_SERVICE_BASE_URL_FIELD = "webServiceBaseURL";
inline constexpr auto ROOT_NODE__APPROVED_JAVASCRIPT_BASE_URL_FIELD = "approvedJavascriptBaseURL";
inline constexpr auto ROOT_NODE__APPROVED_RESOURCE_BASE_URL_FIELD = "approvedResourceBaseURL";
inline constexpr auto ROOT_NODE__DISABLE_ONLINE_CHECK_FIELD = "disableOnlineCheck";
inline constexpr auto ROOT_NODE__ONLINE_CHECK_URL_FIELD = "onlineCheckURL";
inline constexpr auto ROOT_NODE__BROWSER_USER_AGENT_FIELD = "browserUserAgent";
inline constexpr auto ROOT_NODE__CONTENT_KEY_FIELD = "contentKey";
inline constexpr auto ROOT_NODE__MERGE_MIC_PUBLIC_KEY_FIELD = "mergeMicPublicKey";
inline constexpr auto ROOT_NODE__FIRST_NAME_FIELD = "firstName";
} // namespace QvUserContextJSONPath

class QvUserContextFile : public JSONFile
{
public:
    /// Only checks the version of the file format. All fields are optional, and their values are checked when they are
    /// read.
    bool validate() override;

private:
    /// Other users must not be able to read the file, because it contains the user's API key as plain text.
    bool isPrivate() const override { return true; }
};

} // namespace Sampler
