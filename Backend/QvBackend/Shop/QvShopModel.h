// Sends all requests to the web service. Also contains the addresses of the shop, and knows whether the player is
// online. All sampler models in the process share this object through `juce::SharedResourcePointer`.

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

/// Thread-safe, except for the functions that are marked for the message thread. Requests block until the response has
/// arrived. Stopping a request doesn't change whether the player counts as online.
class QvShopModel
{
public:
    /// Reads the addresses from `QvUserContextModel`. If an address isn't set there, uses the built-in one. Also starts
    /// the online check.
    QvShopModel();

    /// Changes to these properties aren't saved.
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

    /// Returns the addresses that the player trusts. Only servers with the same origin as one of them receive the
    /// user's API key and may send commands to the player.
    std::vector<std::string> getApprovedAddresses() const;
    bool isApproved(const std::string& address) const;

    // The online state. Until the first online check has finished, the player counts as online.

    ListenerCollectionTrigger<> onlineStatusChanged;

    bool isFullyOnline() const { return onlineStatus == 0; }
    bool isConnectedToTheInternet() const { return (onlineStatus & NO_CONNECTION) == 0; }
    bool shopServiceResponsesAreValid() const { return (onlineStatus & INVALID_RESPONSES) == 0; }
    bool browserCanBeStarted() const { return (onlineStatus & NO_BROWSER) == 0; }

    /// Checks whether there is an internet connection, and waits for the result. Does nothing if "User.json" disables
    /// this check.
    void updateOnlineConnectionStatus(std::stop_token stop = {});
    /// Message thread only. Starts the online check. If the browser program couldn't be started before, allows another
    /// attempt. Always notifies `onlineStatusChanged`, even if nothing has changed.
    void updateOnlineStatus();
    /// Message thread only. Calls `callback` as soon as no online check is running. This may be immediately.
    void afterOnlineCheck(std::function<void()> callback) { onlineCheck.afterwards(std::move(callback)); }
    void updateBrowserFrameworkStatus() { onlineStatusChanged.notify(); }
    void setServiceResponseSuccess(bool success) { setFlag(INVALID_RESPONSES, !success); }
    void setBrowserCanBeStarted(bool canBeStarted) { setFlag(NO_BROWSER, !canBeStarted); }

    // Requests. They throw `QvShopError` if they fail. getUserOnlineLibraryContent() and the two functions for download
    // URLs throw `QvNotOnlineError` if there is no connection.

    std::unique_ptr<QvOnlineLibraryContent>
    getUserOnlineLibraryContent(const std::vector<QvInstalledInstrumentEntry>& installedInstruments,
                                std::stop_token stop = {});
    /// Returns a request for the metadata, but doesn't send it. The API key is in the body of the request, because it
    /// must not appear in a URL.
    HttpRequest getMetadataDownloadURL(const std::string& instrumentId, const std::string& micPositionId) const;
    std::string getSamplesDownloadURL(const std::string& instrumentId, const std::string& micPositionId,
                                      std::stop_token stop = {});

    /// These two functions return null if there is no connection.
    std::unique_ptr<JSONData> getSearchResultsJSON(const std::string& query);
    std::unique_ptr<JSONData> getSimilarJSON(const std::string& collectionId);

    // Thumbnails of collections. These two functions throw `QvShopError` if there is no connection, or if the server
    // doesn't respond for 5 seconds.

    /// Returns true if the server has sent an image and the file was replaced. Otherwise, the old file is kept.
    bool downloadThumbnailImage(const std::string& address, const std::string& targetPath,
                                std::stop_token stop = {}) const;
    /// If the server hasn't sent an image, returns an image that isn't valid.
    juce::Image downloadThumbnailImage(const std::string& address) const;

private:
    enum Flag : std::uint8_t
    {
        NO_CONNECTION = 1,
        INVALID_RESPONSES = 4,
        NO_BROWSER = 8
    };

    struct ServiceCall;

    /// Notifies `onlineStatusChanged` if the flag changes.
    void setFlag(Flag flag, bool isSet);
    void beginOnlineCheck();
    /// Returns the content of the image file, or an empty string if it wasn't received completely.
    std::string fetchThumbnail(const std::string& address, std::stop_token stop) const;

    /// Sends the request and returns the response. Throws `QvShopError` if the request fails or if the response reports
    /// an error.
    std::unique_ptr<JSONData> call(const ServiceCall& request);
    std::unique_ptr<JSONData> lookUp(const ServiceCall& request);

    std::atomic<std::uint8_t> onlineStatus{0};
    BackgroundRequest onlineCheck;
};

/// Returns a text like "[[A12, 1.0.3], [B7, 2.1]]". The web service expects the values without quotation marks.
std::string toJSONArrays(const std::vector<QvInstalledInstrumentEntry>& installedInstruments);

} // namespace Sampler
