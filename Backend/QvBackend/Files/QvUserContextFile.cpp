#include "QvBackend/Files/QvUserContextFile.h"

namespace Sampler
{
namespace
{

using namespace JSONSchema;
using namespace QvUserContextJSONPath;

constexpr JSONRule rootRules[] = {
    text(ROOT_NODE__API_KEY_FIELD, MANDATORY),
    text(ROOT_NODE__SYSTEM_NAME_FIELD, MANDATORY),
    number(ROOT_NODE__COMMANDER_PORT_FIELD),
    number(ROOT_NODE__BROWSER_REMOTE_DEBUGGING_PORT_FIELD),
    boolean(ROOT_NODE__DISABLE_BROWSER_PROXY_CHECK_FIELD),
    text(ROOT_NODE__SHOP_START_PAGE_URL_FIELD),
    text(ROOT_NODE__WEB_SERVICE_BASE_URL_FIELD),
    text(ROOT_NODE__APPROVED_JAVASCRIPT_BASE_URL_FIELD),
    text(ROOT_NODE__APPROVED_RESOURCE_BASE_URL_FIELD),
    text(ROOT_NODE__ONLINE_CHECK_URL_FIELD),
    text(ROOT_NODE__BROWSER_USER_AGENT_FIELD),
};

} // namespace

bool QvUserContextFile::validate()
{
    const bool versionIsKnown = validateFileFormatVersion(ROOT_NODE__FILE_FORMAT_VERSION_FIELD, false);
    return validateSchema(*this, rootRules) && versionIsKnown;
}

} // namespace Sampler
