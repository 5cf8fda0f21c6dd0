#include "QvBackend/User/QvUserContextModel.h"

#include "Backend/Console/Reporting.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Files/QvUserContextFile.h"

namespace Sampler
{

using namespace QvUserContextJSONPath;

template <typename Visit>
void QvUserContextModel::forEachOptionalSetting(Visit visit)
{
    visit(ROOT_NODE__COMMANDER_PORT_FIELD, &Settings::commanderPort);
    visit(ROOT_NODE__BROWSER_REMOTE_DEBUGGING_PORT_FIELD, &Settings::browserRemoteDebuggingPort);
    visit(ROOT_NODE__DISABLE_BROWSER_PROXY_CHECK_FIELD, &Settings::disableBrowserProxyCheck);
    visit(ROOT_NODE__SHOP_START_PAGE_URL_FIELD, &Settings::shopStartPageURL);
    visit(ROOT_NODE__MY_LICENSES_PAGE_URL_FIELD, &Settings::myLicensesPageURL);
    visit(ROOT_NODE__MY_ACCOUNT_PAGE_URL_FIELD, &Settings::myAccountPageURL);
    visit(ROOT_NODE__WEB_SERVICE_BASE_URL_FIELD, &Settings::webServiceBaseURL);
    visit(ROOT_NODE__APPROVED_JAVASCRIPT_BASE_URL_FIELD, &Settings::approvedJavascriptBaseURL);
    visit(ROOT_NODE__APPROVED_RESOURCE_BASE_URL_FIELD, &Settings::approvedResourceBaseURL);
    visit(ROOT_NODE__DISABLE_ONLINE_CHECK_FIELD, &Settings::disableOnlineCheck);
    visit(ROOT_NODE__ONLINE_CHECK_URL_FIELD, &Settings::onlineCheckURL);
    visit(ROOT_NODE__BROWSER_USER_AGENT_FIELD, &Settings::browserUserAgent);
    visit(ROOT_NODE__CONTENT_KEY_FIELD, &Settings::contentKey);
    visit(ROOT_NODE__MERGE_MIC_PUBLIC_KEY_FIELD, &Settings::mergeMicPublicKey);
    visit(ROOT_NODE__FIRST_NAME_FIELD, &Settings::firstName);
}

QvUserContextModel& QvUserContextModel::getInstance()
{
    const ReportHold hold;
    static QvUserContextModel instance;
    return instance;
}

QvUserContextModel::QvUserContextModel()
{
    tryLoadFromFile();
}

void QvUserContextModel::tryLoadFromFile()
{
    const auto text = "The user file is damaged: " + QvBackendFileManager::getUserContextFilePath();
    runGuarded("User Settings", text, [this] { loadFromFile(); });
}

void QvUserContextModel::loadFromFile()
{
    const auto& fileManager = QvBackendFileManager::getInstance();
    if (!fileManager.hasUserContextFile())
        return;

    const auto file = fileManager.loadUserContextFile();
    if (!file->isValid())
        throw QvFileError("User File", file->getValidationReport());

    const std::lock_guard lock(mutex);
    auto loaded = settings;
    loaded.apiKey = file->getValue(ROOT_NODE__API_KEY_FIELD, loaded.apiKey);
    forEachOptionalSetting([&](const char* key, auto member) { loaded.*member = file->getValue(key, loaded.*member); });
    settings = std::move(loaded);
}

void QvUserContextModel::saveToFile() const
{
    auto& fileManager = QvBackendFileManager::getInstance();
    if (fileManager.isReadonly())
        return;

    const auto file = std::make_shared<QvUserContextFile>();
    file->setValue(ROOT_NODE__FILE_FORMAT_VERSION_FIELD, QvUserContextFile::FILE_FORMAT_VERSION);
    file->setValue(ROOT_NODE__API_KEY_FIELD, getAPIKey());

    const Settings unset;
    forEachOptionalSetting(
        [&](const char* key, auto member)
        {
            if (const auto value = get(member); value != unset.*member)
                file->setValue(key, value);
        });
    fileManager.saveUserContextFile(file);
}

void QvUserContextModel::promoteToMutable()
{
    tryLoadFromFile();
    if (readonly.exchange(false))
        onReadonlyChanged.notify();
}

} // namespace Sampler
