// Downloads and installs the instruments that the user has bought, on a separate thread. Interrupted installations
// continue after a restart, because "Library.json" contains their state. All sampler models in the process share one
// downloader through `juce::SharedResourcePointer`.

#pragma once

#include "Backend/Model/ListenerCollectionTrigger.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_set>
#include <vector>

namespace Sampler
{

class QvDownloader
{
public:
    struct DownloadRequest
    {
        std::string instrumentId;
        std::string micPositionId;
        /// True to keep the installed samples and download only the metadata. If there are no installed samples,
        /// everything is downloaded.
        bool metadataOnly = false;

        bool operator==(const DownloadRequest&) const = default;
    };

    /// An object that loads instruments, such as a sampler model. As long as an instrument is loaded, its files must
    /// not be deleted.
    class InstrumentUser
    {
    public:
        virtual ~InstrumentUser() = default;
        /// Called on any thread. The list of instrument users is locked during the call, so don't register or
        /// unregister one here.
        virtual bool isInstrumentLoaded(const std::string& instrumentId) = 0;
    };

    /// Starts the downloader's thread, unless the library is read-only because another player was started first. In
    /// this case, only that player can download.
    QvDownloader();
    /// Interrupts the downloads. They continue after the next start. Doesn't save the library.
    ~QvDownloader();

    // Functions for suggested downloads. A suggested download only starts if the user accepts it.
    //
    // Only call these functions on the message thread. They throw an exception if the library can't be saved.

    /// Notified when downloads were suggested, and when the user has accepted or rejected one.
    ListenerCollectionTrigger<> downloadsPrepared;

    /// Suggests downloads of these microphone positions to the user. Skips positions that are already being installed.
    /// If a position is unknown or if the library is read-only, changes nothing and throws `QvDownloadError`.
    void prepareDownloads(const std::vector<DownloadRequest>& requests);
    void prepareDownload(const std::string& instrumentId, const std::string& micPositionId, bool metadataOnly);
    bool hasSuggestedDownloads() const;
    /// Accepts the download. The position will be installed below `volumeBasePath`. But if the player has already
    /// downloaded and installed an earlier version, the new version replaces it, and `volumeBasePath` is ignored.
    void acceptSuggestedDownload(const std::string& instrumentId, const std::string& micPositionId,
                                 const std::string& volumeBasePath);
    void cancelSuggestedDownload(const std::string& instrumentId, const std::string& micPositionId);

    // The functions below are thread-safe.

    /// Doesn't take ownership. Call unregisterInstrumentUser() before `user` is destroyed.
    void registerInstrumentUser(InstrumentUser* user);
    void unregisterInstrumentUser(InstrumentUser* user);
    /// Returns true if another program has loaded the instrument, or if a registered `InstrumentUser` other than
    /// `except` has loaded it.
    bool isInstrumentBeingUsed(const std::string& instrumentId, const InstrumentUser* except = nullptr) const;

    bool isReadonly() const { return readonlyMode; }
    /// Starts the downloader's thread. Call this when the library has become writable.
    void endReadonlyModeAndStartProcessing();

private:
    struct Worker;

    mutable std::mutex instrumentUsersMutex;
    std::unordered_set<InstrumentUser*> instrumentUsers;
    std::atomic<bool> readonlyMode;
    const std::unique_ptr<Worker> worker;
};

} // namespace Sampler
