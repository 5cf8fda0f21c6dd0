// The settings of the user, which all players share. They are saved in "User.json".

#pragma once

#include "Backend/Model/ListenerCollectionTrigger.h"
#include "Backend/Model/Model.h"
#include "QvBackend/QvBackendConstants.h"

#include <atomic>
#include <mutex>
#include <string>

namespace Sampler
{

/// Thread-safe. The settings only change when "User.json" is loaded. An empty string means that a setting has no value.
class QvUserContextModel : public Model
{
public:
    /// Returns the object that all players in this process share. The first call creates it and loads the file.
    static QvUserContextModel& getInstance();

    /// Loads the file. If it is damaged, reports this and uses the default values.
    QvUserContextModel();

    /// Notified when `promoteToMutable` clears the read-only flag.
    ListenerCollectionTrigger<> onReadonlyChanged;

    /// Does nothing if the file doesn't exist. If the file lacks a setting, its value doesn't change. Throws
    /// `QvFileError` if the file isn't valid JSON or has an unknown version, and `boost::property_tree::ptree_bad_data`
    /// if a value has the wrong type. After an exception, all settings are unchanged.
    void loadFromFile();
    /// Does nothing if this process is read-only (see QvBackendFileManager).
    void saveToFile() const;

    /// Returns true until promoteToMutable() is called, even if this process already has write access to the file.
    bool isReadonly() const { return readonly; }
    /// Call this when this process has received write access to the file. Loads the file again, because another process
    /// may have changed it, and clears the read-only flag. If the file is damaged, reports this and keeps the current
    /// settings.
    void promoteToMutable();

    std::string getAPIKey() const { return get(&Settings::apiKey); }
    /// Returns the Base64 key that decrypts the user's instruments.
    std::string getContentKey() const { return get(&Settings::contentKey); }
    /// Returns a Base64 key that has no effect: it is passed to QvSoundAudioFormat, which doesn't use it.
    std::string getMergeMicPublicKey() const { return get(&Settings::mergeMicPublicKey); }

    /// The window shows this name in its header.
    std::string getFirstName() const { return get(&Settings::firstName); }

    bool hasCommanderPort() const { return getCommanderPort() != NO_PORT; }
    int getCommanderPort() const { return get(&Settings::commanderPort); }
    bool hasBrowserRemoteDebuggingPort() const { return getBrowserRemoteDebuggingPort() != NO_PORT; }
    int getBrowserRemoteDebuggingPort() const { return get(&Settings::browserRemoteDebuggingPort); }

    bool disableBrowserProxyCheck() const { return get(&Settings::disableBrowserProxyCheck); }
    bool disableOnlineCheck() const { return get(&Settings::disableOnlineCheck); }

    bool hasShopStartPageURL() const { return !getShopStartPageURL().empty(); }
    std::string getShopStartPageURL() const { return get(&Settings::shopStartPageURL); }
    bool hasMyLicensesPageURL() const { return !getMyLicensesPageURL().empty(); }
    std::string getMyLicensesPageURL() const { return get(&Settings::myLicensesPageURL); }
    bool hasMyAccountPageURL() const { return !getMyAccountPageURL().empty(); }
    std::string getMyAccountPageURL() const { return get(&Settings::myAccountPageURL); }
    bool hasWebServiceBaseURL() const { return !getWebServiceBaseURL().empty(); }
    std::string getWebServiceBaseURL() const { return get(&Settings::webServiceBaseURL); }
    bool hasApprovedJavascriptBaseURL() const { return !getApprovedJavascriptBaseURL().empty(); }
    std::string getApprovedJavascriptBaseURL() const { return get(&Settings::approvedJavascriptBaseURL); }
    bool hasApprovedResourceBaseURL() const { return !getApprovedResourceBaseURL().empty(); }
    std::string getApprovedResourceBaseURL() const { return get(&Settings::approvedResourceBaseURL); }
    bool hasOnlineCheckURL() const { return !getOnlineCheckURL().empty(); }
    std::string getOnlineCheckURL() const { return get(&Settings::onlineCheckURL); }
    bool hasBrowserUserAgent() const { return !getBrowserUserAgent().empty(); }
    std::string getBrowserUserAgent() const { return get(&Settings::browserUserAgent); }

private:
    static constexpr int NO_PORT = -1;

    struct Settings
    {
        std::string apiKey;
        std::string firstName;
        int commanderPort = NO_PORT;
        int browserRemoteDebuggingPort = NO_PORT;
        bool disableBrowserProxyCheck = false;
        std::string shopStartPageURL;
        std::string myLicensesPageURL;
        std::string myAccountPageURL;
        std::string webServiceBaseURL;
        std::string approvedJavascriptBaseURL;
        std::string approvedResourceBaseURL;
        bool disableOnlineCheck = false;
        std::string onlineCheckURL;
        std::string browserUserAgent;
        std::string contentKey;
        std::string mergeMicPublicKey = QvBackendConstants::Processing::MERGEMICPUBKEY;
    };

    /// Calls `visit(key, member)` for each optional setting, in the order of the file.
    template <typename Visit>
    static void forEachOptionalSetting(Visit visit);

    template <typename T>
    T get(T Settings::*member) const
    {
        const std::lock_guard lock(mutex);
        return settings.*member;
    }

    void tryLoadFromFile();

    std::atomic<bool> readonly{true};
    mutable std::mutex mutex;
    Settings settings;
};

} // namespace Sampler
