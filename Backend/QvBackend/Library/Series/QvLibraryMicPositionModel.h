// One microphone position of a library instrument: the unit that is downloaded, installed and loaded.

#pragma once

#include "QvBackend/Library/Series/QvLibraryNode.h"

#include <atomic>
#include <cstdint>
#include <mutex>

namespace Sampler
{

class QvLibraryMicPositionModel : public QvLibraryNode
{
public:
    static constexpr auto DEFAULT_ORIGIN = "test";
    static constexpr auto SHOP_ORIGIN = "shop";

    QvLibraryMicPositionModel(juce::UndoManager& libraryUndoManager, ParentLink instrument);

    Property<std::string> origin{DEFAULT_ORIGIN};
    /// Whoever changes it calls the instrument's `sortMicPositions` afterwards.
    Property<int> sortIndex;
    Property<std::string> installedInstrumentVersion;
    Property<std::int64_t> installedContentSize;
    Property<std::int64_t> onlineContentSize;
    /// The content can be loaded.
    Property<bool> installed;
    /// Of the ".qvmf", which may lie inside a ".qvmeta".
    Property<std::string> filePath;
    /// The one that "Library.json" had when it was read last. Only the library's loading uses it.
    std::string storedFilePath;
    Property<std::string> contentDirectoryPath;
    Property<std::string> downloadDirectoryPath;
    /// Such a folder, if it was given up while its drive was off. The next download may go elsewhere.
    Property<std::string> downloadToDelete;
    Property<QvLibraryInstallationResult> installationResult;
    Property<bool> metadataOnlyInstallation;
    Property<bool> downloadPausedByUser;
    /// Cleared by the downloader.
    std::atomic<bool> downloadCancelRequested{false};
    /// When the current run of failures began, in microseconds since the epoch; 0 for none. Only older versions of the
    /// player go by it.
    Property<std::int64_t> firstDownloadFailureTime;
    /// Why the installation stands still, in one sentence, and when the next attempt begins; 0 for none. Neither is
    /// saved.
    Property<std::string> downloadProblem;
    Property<std::int64_t> nextDownloadTime;

    /// A change is rolled up to the root on the calling thread, which may be any.
    void setInstallationStatus(Status newStatus);
    void setInstallationStatusName(std::string_view name) { setInstallationStatus(fromInstallationStatusName(name)); }
    void setInstallationProgress(float percent);

    std::string getInstallationResultName() const { return toInstallationResultName(installationResult.get()); }
    void setInstallationResultName(std::string_view name) { installationResult.set(fromInstallationResultName(name)); }

    /// The two folders, the result, the progress and a request to cancel stay.
    void reset();

private:
    /// Recursive: the listeners of the levels above run under it, and may set the status again.
    std::recursive_mutex statusMutex;
    std::mutex progressMutex;
};

} // namespace Sampler
