// Installs what the user has bought, on a thread of its own, and goes on after a restart where "Library.json" says
// that it was. The sampler models share it through `juce::SharedResourcePointer`.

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
        /// The samples that are installed stay. Where there are none to keep, everything is downloaded.
        bool metadataOnly = false;

        bool operator==(const DownloadRequest&) const = default;
    };

    /// Content must not be deleted while somebody has it loaded.
    class InstrumentUser
    {
    public:
        virtual ~InstrumentUser() = default;
        /// Called on any thread, under the lock of the registrations.
        virtual bool isInstrumentLoaded(const std::string& instrumentId) = 0;
    };

    /// Starts the thread, unless the process is read-only.
    QvDownloader();
    /// Interrupts whatever is going on, and saves nothing.
    ~QvDownloader();

    // Suggestions, which wait for the user's answer. For the message thread; what saving throws reaches the caller.

    /// After every suggestion and every answer to one.
    ListenerCollectionTrigger<> downloadsPrepared;

    /// Skips positions that are being installed. Throws `QvDownloadError`, with nothing changed, for an unknown one
    /// and in a read-only process.
    void prepareDownloads(const std::vector<DownloadRequest>& requests);
    void prepareDownload(const std::string& instrumentId, const std::string& micPositionId, bool metadataOnly);
    bool hasSuggestedDownloads() const;
    /// A position that is installed in a folder of its own stays on that volume.
    void acceptSuggestedDownload(const std::string& instrumentId, const std::string& micPositionId,
                                 const std::string& volumeBasePath);
    void cancelSuggestedDownload(const std::string& instrumentId, const std::string& micPositionId);

    // Any thread.

    /// A user is not owned, and unregisters before it ends.
    void registerInstrumentUser(InstrumentUser* user);
    void unregisterInstrumentUser(InstrumentUser* user);
    /// In this program, where one user may be left out, or in another.
    bool isInstrumentBeingUsed(const std::string& instrumentId, const InstrumentUser* except = nullptr) const;

    bool isReadonly() const { return readonlyMode; }
    /// For when the library has become writable.
    void endReadonlyModeAndStartProcessing();

private:
    struct Worker;

    mutable std::mutex instrumentUsersMutex;
    std::unordered_set<InstrumentUser*> instrumentUsers;
    std::atomic<bool> readonlyMode;
    const std::unique_ptr<Worker> worker;
};

} // namespace Sampler
