// A microphone position of an instrument in the library. Each position can be downloaded and installed separately.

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
    /// After you have changed this value, call sortMicPositions() of the instrument.
    Property<int> sortIndex;
    Property<std::string> installedInstrumentVersion;
    Property<std::int64_t> installedContentSize;
    Property<std::int64_t> onlineContentSize;
    /// True if the samples are on the disk and can be loaded.
    Property<bool> installed;
    /// The path of the ".qvmf" file. It may lead into a ".qvmeta" archive, such as "X.qvmeta/X.qvmf".
    Property<std::string> filePath;
    /// The path that "Library.json" contained when it was last read. Only used by LibraryDocument.cpp.
    std::string storedFilePath;
    Property<std::string> contentDirectoryPath;
    Property<std::string> downloadDirectoryPath;
    /// The folder of a cancelled download that couldn't be deleted, because its drive didn't respond. It's deleted
    /// later.
    Property<std::string> downloadToDelete;
    Property<QvLibraryInstallationResult> installationResult;
    Property<bool> metadataOnlyInstallation;
    Property<bool> downloadPausedByUser;
    /// Set this to cancel the download. The downloader resets it.
    std::atomic<bool> downloadCancelRequested{false};
    /// The time of the first failure since the last successful download, in microseconds since 1970, or 0 if there was
    /// none. Only older versions of the player use this value, but it's still saved for them.
    Property<std::int64_t> firstDownloadFailureTime;
    /// The reason why the installation can't continue, as one sentence, and the time of the next attempt. The time is 0
    /// if no attempt is planned. These two values aren't saved.
    Property<std::string> downloadProblem;
    Property<std::int64_t> nextDownloadTime;

    /// Also updates the status of all parents, on the calling thread. Thread-safe.
    void setInstallationStatus(Status newStatus);
    void setInstallationStatusName(std::string_view name) { setInstallationStatus(fromInstallationStatusName(name)); }
    void setInstallationProgress(float percent);

    std::string getInstallationResultName() const { return toInstallationResultName(installationResult.get()); }
    void setInstallationResultName(std::string_view name) { installationResult.set(fromInstallationResultName(name)); }

    /// Resets most values, and sets the status to AVAILABLE. Doesn't reset the paths of the folders, or the progress
    /// and the result of the installation.
    void reset();

private:
    /// Locked while the instrument, its collection and its series update their own status and notify their listeners.
    /// The mutex is recursive, because a listener may set the status of this position again.
    std::recursive_mutex statusMutex;
    std::mutex progressMutex;
};

} // namespace Sampler
