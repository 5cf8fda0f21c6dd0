// The base class of the downloader's six stages. Each stage has three lists of packages: those that are waiting, those
// that are being processed, and those that have been processed. The pipeline passes processed packages on to the next
// stage.

#pragma once

#include "Backend/Model/AsyncTriggering.h"
#include "DriveWork.h"
#include "QvBackend/Download/PackageFolders.h"
#include "QvBackend/Download/QvContentPackage.h"
#include "QvBackend/Library/Series/QvLibraryInstallationStatus.h"

#include <deque>
#include <set>
#include <utility>
#include <vector>

namespace Sampler
{

class QvLibraryModel;

/// The functions that access the three lists of packages are thread-safe. They unlock the lists before they destroy a
/// package, because its destructor may wait for download threads. Only call process() on the downloader's thread.
class QvDownloaderStage
{
public:
    using Package = std::shared_ptr<QvContentPackage>;
    using Packages = std::vector<Package>;
    using Filter = std::function<bool(const QvContentPackage&)>;
    using Status = QvLibraryInstallationStatus;
    using Result = QvLibraryInstallationResult;

    /// The objects that all stages use.
    struct Context
    {
        QvLibraryModel& library;
        /// A stop is requested when the player is being closed. The stages then interrupt their work.
        std::stop_token exitRequest;
    };

    /// Thrown by process() if the player is being closed. The package that was being processed keeps its status, so its
    /// installation continues after the next start.
    struct Exit
    {
    };

    explicit QvDownloaderStage(Context stageContext);
    virtual ~QvDownloaderStage() = default;

    /// Called regularly. Processes the packages that don't have to wait, for example for a missing drive.
    virtual void process() = 0;
    /// Returns true if packages have to wait here until all microphone positions of their instrument are downloaded.
    virtual bool onlyDownloadedPackagesCanProceed() const { return false; }

    /// Removes all packages from this stage.
    void reset();

    void addWaitingPackage(const Package& package) { addWaitingPackages({package}); }
    void addWaitingPackages(const Packages& packages);
    /// Returns true if at least one waiting package can proceed.
    bool hasWaitingPackages() const;
    /// Removes the cancelled and the abandoned packages (see isAbandoned()) from the waiting list and returns them.
    Packages removeWaitingPackagesThatHaveBeenCancelled();
    /// Finds the first waiting package that can proceed. Removes it from the waiting list and returns it. Returns null
    /// if no package can proceed.
    ///
    /// Also adds the package to the list of packages that are being processed. The moving stage is an exception: it
    /// doesn't use this list.
    Package moveNextWaitingPackageToProcessing();

    /// An empty filter matches all packages.
    Packages getProcessingPackages(const Filter& matches = {}) const;
    /// Returns null if there is no such package.
    Package getProcessingPackageForKey(const std::string& instrumentId, const std::string& micPositionId) const;
    // Only call these two functions on the downloader's thread, because they access the download tasks of the packages.
    Package getProcessingPackageForTask(const DownloadTask& task) const;
    Packages getProcessingPackagesThatFinishedDownloading() const;

    int getNumberOfPackagesInProcessing() const;
    void moveProcessingPackageToProcessed(const Package& package);
    void moveProcessingPackageToWaiting(const Package& package);
    void discardProcessingPackage(const Package& package);

    bool hasProcessedPackages() const;
    /// Returns null if the list is empty.
    Package removeProcessedPackage();

    /// Call this regularly. It deletes downloaded files that couldn't be deleted before, as soon as their drive is
    /// available again. This works even if the player was restarted in the meantime. But if the drive has refused to
    /// delete the files, the next attempt is only made after a restart.
    void deleteLeftoverDownloads();

protected:
    Packages removeWaitingPackages(const Filter& matches);

    /// Returns true if the package's microphone position was removed from the library, or was imported from somewhere
    /// else. Such a package is dropped, but its files aren't deleted.
    bool isAbandoned(const QvContentPackage& package) const;
    /// Cancels waiting packages if the user has requested it.
    void cancelWaitingPackages();
    /// Calls cancelWaitingPackages(), and then finds out which of the remaining packages have to keep waiting.
    void reviewWaitingPackages();
    /// Returns an empty string if the package can proceed. Otherwise returns the reason why it has to wait, as one
    /// sentence for the user.
    virtual std::string describeObstacle(QvContentPackage& package) const;
    void holdBackIfObstructed(QvContentPackage& package) const;
    /// Puts the package back into the waiting list. `obstacle` is the reason, as one sentence for the user.
    void returnToWaitingList(const Package& package, const std::string& obstacle);
    /// Call this if a step of the installation has failed. If the reason is an obstacle that may disappear, such as a
    /// missing disk, moves the package back to the waiting list and returns true. Otherwise returns false.
    bool isHeldBackAfterFailure(const Package& package);
    /// Calls moveNextWaitingPackageToProcessing() and returns the package. If the package is abandoned (see
    /// isAbandoned()), removes it from this stage and takes the next one. Throws `Exit` if the player is being closed.
    Package takeNextPackage();
    void throwIfExiting() const;

    struct DriveNotResponding
    {
    };

    // Always use workAt() or workIn() to access the drives of a package. They run `work` on a separate thread and wait
    // until it has finished. They throw `Exit`, `DriveNotResponding`, or the exceptions of `work`.
    //
    // If a drive stops responding, the functions no longer wait, but the thread continues as soon as the drive
    // responds. So `work` has to own everything that it uses, and check regularly whether it should stop. Until the
    // thread has ended, no other work starts at the same paths.

    template <typename Work>
    auto workAt(const DriveWork::Paths& paths, Work work) const
    {
        using Result = std::invoke_result_t<Work, const std::stop_token&>;
        const auto task = std::make_shared<std::packaged_task<Result(const std::stop_token&)>>(std::move(work));
        auto result = task->get_future();
        const auto run = [task](const std::stop_token& stop)
        {
            const ScopedAsyncTriggering asyncTriggering;
            (*task)(stop);
        };
        waitFor({paths, run, exitRequest});
        return result.get();
    }
    template <typename Work>
    auto workIn(const PackageFolders& folders, Work work) const
    {
        return workAt({folders.download, folders.own},
                      [folders = folders, work = std::move(work)](const std::stop_token& stop) mutable
                      {
                          folders.followLink();
                          return work(std::as_const(folders), stop);
                      });
    }
    /// Calls `question` with the package's folders and returns the result. If a drive doesn't respond, returns a
    /// message that says so. If the package has no folders, returns an empty string.
    std::string askDrives(const QvContentPackage& package,
                          std::function<std::string(const PackageFolders& folders)> question) const;
    /// Runs one step of the package's installation. If a drive stops responding, puts the package back into the waiting
    /// list.
    void runStep(const Package& package, const std::function<void()>& step);

    void setStatusAndSave(const QvContentPackage& package, Status status) const;
    /// Ends the installation and deletes the downloaded files. The status of the microphone position becomes IMPORTED
    /// if an earlier version is still installed, and AVAILABLE otherwise.
    void drop(const Package& package, Result result);
    void cancel(const Package& package);
    /// Returns the paths of the mic-position files of all other microphone positions in the library.
    std::vector<std::string> listOtherFiles(const QvContentPackage& package) const;
    /// Drops the package and throws `QvDownloadError`. If an exception is being handled, the error contains it as a
    /// nested exception.
    [[noreturn]] void fail(const Package& package, Result result, const std::string& message);
    /// Returns the package's folders. If there are none, calls fail() with the result `failure`.
    PackageFolders requireFolders(const Package& package, Result failure);

    QvLibraryModel& library;
    const std::stop_token exitRequest;

private:
    void waitFor(DriveWork work) const;
    void holdBack(QvContentPackage& package, const std::string& obstacle) const;
    /// Returns false if the drive is missing, doesn't respond, or refuses to delete the files.
    bool deleteDownload(const QvContentPackage& package, const std::string& folder);
    bool canProceed(const Package& package) const;
    Package findProcessingPackage(const Filter& matches) const;

    mutable std::mutex mutex;
    std::set<std::string> failedDeletions;
    std::deque<Package> waitingPackages;
    Packages processingPackages;
    std::deque<Package> processedPackages;
};

} // namespace Sampler
