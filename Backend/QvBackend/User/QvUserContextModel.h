// The settings that belong to the user rather than to an instance of the player, kept in "User.json".

#pragma once

#include "Backend/Model/ListenerCollectionTrigger.h"
#include "Backend/Model/Model.h"
#include "QvBackend/QvBackendConstants.h"

#include <atomic>
#include <mutex>
#include <string>

namespace Sampler
{

/// Any thread may call. The values change only by loading; an empty text means "not set".
class QvUserContextModel : public Model
{
public:
    /// The context of the process, loaded by the first call.
    static QvUserContextModel& getInstance();

    /// Loads the file. A damaged one is reported and leaves the initial values.
    QvUserContextModel();

    /// Notified when `promoteToMutable` clears the read-only flag.
    ListenerCollectionTrigger<> onReadonlyChanged;

    /// Without a file nothing happens, and keys that it lacks keep their values. Throws `QvFileError` when it is not
    /// JSON or of another version, and `boost::property_tree::ptree_bad_data` for a value of the wrong type: nothing
    /// has changed then.
    void loadFromFile();
    /// Does nothing in a read-only process.
    void saveToFile() const;

    /// True until `promoteToMutable`, whether or not the process can write.
    bool isReadonly() const { return readonly; }
    /// Reloads what another process may have saved, then clears the read-only flag. A damaged file is reported, and the
    /// settings stay as they were.
    void promoteToMutable();

    std::string getAPIKey() const { return get(&Settings::apiKey); }
    /// The Base64 key that opens the user's content.
    std::string getContentKey() const { return get(&Settings::contentKey); }
    /// The Base64 key that mic merging hands to the sample writer.
    std::string getMergeMicPublicKey() const { return get(&Settings::mergeMicPublicKey); }

    /// The header shows it.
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

    /// Calls `visit(key, member)` in the order of the file.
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
