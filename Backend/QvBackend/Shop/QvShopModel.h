// The only client of the web service, and the keeper of the shop's addresses and of the online state. The sampler
// models share it through `juce::SharedResourcePointer`.

#pragma once

#include "Backend/Model/Property.h"
#include "Backend/Net/BackgroundRequest.h"
#include "QvBackend/Shop/QvInstalledInstrumentEntry.h"

#include <cstdint>
#include <stop_token>
#include <string>
#include <vector>

namespace juce
{
class Image;
}

namespace Sampler
{

class JSONData;
class QvOnlineLibraryContent;
struct HttpRequest;

/// Any thread may call, but for what belongs to the message thread. The requests block until they have their answer;
/// one that is stopped changes no flag.
class QvShopModel
{
public:
    /// Takes each address from the user context, or else the built-in one, and begins the online check.
    QvShopModel();

    /// Changes last as long as this object: "User.json" is not written.
    Property<std::string> startPageURL;
    Property<std::string> myLicensesPageURL;
    Property<std::string> myAccountPageURL;
    Property<std::string> webServiceBaseURL;
    Property<std::string> approvedJavascriptBaseURL;
    Property<std::string> approvedResourceBaseURL;
    Property<bool> onlineCheckDisabled;
    Property<std::string> onlineCheckURL;

    void setStartPageURL(const std::string& address) { startPageURL.set(address); }
    void setWebServiceBaseURL(const std::string& address) { webServiceBaseURL.set(address); }
    void setApprovedJavascriptBaseURL(const std::string& address) { approvedJavascriptBaseURL.set(address); }
    void setApprovedResourceBaseURL(const std::string& address) { approvedResourceBaseURL.set(address); }

    /// Only their origins are told the user's key, and may command the player.
    std::vector<std::string> getApprovedAddresses() const;
    bool isApproved(const std::string& address) const;

    // The online state. Until the first check has ended, the player counts as online.

    ListenerCollectionTrigger<> onlineStatusChanged;

    bool isFullyOnline() const { return onlineStatus == 0; }
    bool isConnectedToTheInternet() const { return (onlineStatus & NO_CONNECTION) == 0; }
    bool shopServiceResponsesAreValid() const { return (onlineStatus & INVALID_RESPONSES) == 0; }
    bool browserCanBeStarted() const { return (onlineStatus & NO_BROWSER) == 0; }

    /// Blocks for the online check, unless that is disabled.
    void updateOnlineConnectionStatus(std::stop_token stop = {});
    /// Message thread. Notifies in any case, gives the browser another chance, and begins the online check.
    void updateOnlineStatus();
    /// Message thread. Calls back once no online check is running, maybe at once.
    void afterOnlineCheck(std::function<void()> callback) { onlineCheck.afterwards(std::move(callback)); }
    void updateBrowserFrameworkStatus() { onlineStatusChanged.notify(); }
    void setServiceResponseSuccess(bool success) { setFlag(INVALID_RESPONSES, !success); }
    void setBrowserCanBeStarted(bool canBeStarted) { setFlag(NO_BROWSER, !canBeStarted); }

    // Requests. They throw `QvShopError`; without a connection these three throw `QvNotOnlineError`.

    std::unique_ptr<QvOnlineLibraryContent>
    getUserOnlineLibraryContent(const std::vector<QvInstalledInstrumentEntry>& installedInstruments,
                                std::stop_token stop = {});
    /// Sends nothing. The key is in the request's form, never in its address.
    HttpRequest getMetadataDownloadURL(const std::string& instrumentId, const std::string& micPositionId) const;
    std::string getSamplesDownloadURL(const std::string& instrumentId, const std::string& micPositionId,
                                      std::stop_token stop = {});

    /// Null without a connection.
    std::unique_ptr<JSONData> getSearchResultsJSON(const std::string& query);
    std::unique_ptr<JSONData> getSimilarJSON(const std::string& collectionId);

    // The pictures of collections. Both also throw when the server is silent for 5 seconds.

    /// Replaces the file, and answers true, only when an image has arrived.
    bool downloadThumbnailImage(const std::string& address, const std::string& targetPath,
                                std::stop_token stop = {}) const;
    /// Not valid when no image has arrived.
    juce::Image downloadThumbnailImage(const std::string& address) const;

private:
    enum Flag : std::uint8_t
    {
        NO_CONNECTION = 1,
        INVALID_RESPONSES = 4,
        NO_BROWSER = 8
    };

    struct ServiceCall;

    /// Notifies of a change.
    void setFlag(Flag flag, bool isSet);
    void beginOnlineCheck();
    /// Empty unless the whole picture has arrived.
    std::string fetchThumbnail(const std::string& address, std::stop_token stop) const;

    /// An answer that tells of no error.
    std::unique_ptr<JSONData> call(const ServiceCall& request);
    std::unique_ptr<JSONData> lookUp(const ServiceCall& request);

    std::atomic<std::uint8_t> onlineStatus{0};
    BackgroundRequest onlineCheck;
};

/// "[[A12, 1.0.3], [B7, 2.1]]": the service expects no quotation marks.
std::string toJSONArrays(const std::vector<QvInstalledInstrumentEntry>& installedInstruments);

} // namespace Sampler
