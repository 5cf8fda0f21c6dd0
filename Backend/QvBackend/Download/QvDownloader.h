// The downloader of the process, shared by the sampler models through `juce::SharedResourcePointer`. So far it only
// knows who uses which instruments: it has no thread and downloads nothing.

#pragma once

#include <atomic>
#include <mutex>
#include <string>
#include <unordered_set>

namespace Sampler
{

/// Any thread may call.
class QvDownloader
{
public:
    /// Content must not be moved while somebody has it loaded.
    class InstrumentUser
    {
    public:
        virtual ~InstrumentUser() = default;
        /// Called on any thread, under the lock of the registrations.
        virtual bool isInstrumentLoaded(const std::string& instrumentId) = 0;
    };

    QvDownloader();

    /// A user is not owned, and unregisters before it ends.
    void registerInstrumentUser(InstrumentUser* user);
    void unregisterInstrumentUser(InstrumentUser* user);
    bool isInstrumentBeingUsed(const std::string& instrumentId) const;

    bool isReadonly() const { return readonly; }
    void endReadonlyModeAndStartProcessing() { readonly = false; }

private:
    std::atomic<bool> readonly;
    mutable std::mutex instrumentUsersMutex;
    std::unordered_set<InstrumentUser*> instrumentUsers;
};

} // namespace Sampler
