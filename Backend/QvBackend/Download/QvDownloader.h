// Downloads and installs the instruments that the user has bought, on a separate thread. After a restart, it continues
// where "Library.json" says that it was interrupted. All sampler models in the process share one downloader through
// `juce::SharedResourcePointer`.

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

    /// Something that loads instruments, such as a sampler model. Content must not be deleted while a user has loaded
    /// it.
    class InstrumentUser
    {
    public:
        virtual ~InstrumentUser() = default;
        /// Called on any thread. The list of users is locked during the call, so don't register or unregister users
        /// here.
        virtual bool isInstrumentLoaded(const std::string& instrumentId) = 0;
    };

    /// Starts the thread, unless this process is read-only because another player was started first.
    QvDownloader();
    /// Interrupts the downloads. Doesn't save the library.
    ~QvDownloader();

    // Functions for suggested downloads, which the user has to accept first. Only call them on the message thread. They
    // throw an exception if the library can't be saved.

    /// Notified when downloads were suggested, and when the user has accepted or rejected one.
    ListenerCollectionTrigger<> downloadsPrepared;

    /// Suggests to download these positions. Skips positions that are already being installed. If a position is unknown
    /// or if the process is read-only, changes nothing and throws `QvDownloadError`.
    void prepareDownloads(const std::vector<DownloadRequest>& requests);
    void prepareDownload(const std::string& instrumentId, const std::string& micPositionId, bool metadataOnly);
    bool hasSuggestedDownloads() const;
    /// If the position is already installed in its own folder, `volumeBasePath` is ignored: the new version goes to the
    /// same volume.
    void acceptSuggestedDownload(const std::string& instrumentId, const std::string& micPositionId,
                                 const std::string& volumeBasePath);
    void cancelSuggestedDownload(const std::string& instrumentId, const std::string& micPositionId);

    // Thread-safe functions.

    /// Doesn't take ownership. Call unregisterInstrumentUser() before the user is destroyed.
    void registerInstrumentUser(InstrumentUser* user);
    void unregisterInstrumentUser(InstrumentUser* user);
    /// Returns true if a user in this program, other than `except`, has loaded the instrument, or if any other program
    /// has loaded it.
    bool isInstrumentBeingUsed(const std::string& instrumentId, const InstrumentUser* except = nullptr) const;

    bool isReadonly() const { return readonlyMode; }
    /// Call this when the library has become writable.
    void endReadonlyModeAndStartProcessing();

private:
    struct Worker;

    mutable std::mutex instrumentUsersMutex;
    std::unordered_set<InstrumentUser*> instrumentUsers;
    std::atomic<bool> readonlyMode;
    const std::unique_ptr<Worker> worker;
};

} // namespace Sampler
