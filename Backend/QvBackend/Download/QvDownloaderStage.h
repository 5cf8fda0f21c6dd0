// What the six stages of the downloader share. A package waits, is processed, and is then taken out for the next stage.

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

/// Any thread may use the lists; no package ends under their lock. `process` is for the downloader's thread.
class QvDownloaderStage
{
public:
    using Package = std::shared_ptr<QvContentPackage>;
    using Packages = std::vector<Package>;
    using Filter = std::function<bool(const QvContentPackage&)>;
    using Status = QvLibraryInstallationStatus;
    using Result = QvLibraryInstallationResult;

    /// What a stage needs of the downloader.
    struct Context
    {
        QvLibraryModel& library;
        /// Ends every long step.
        std::stop_token exitRequest;
    };

    /// Thrown by `process` after the exit request. The status stays as it is, for the next start to resume from.
    struct Exit
    {
    };

    explicit QvDownloaderStage(Context stageContext);
    virtual ~QvDownloaderStage() = default;

    /// One pass of the stage's work.
    virtual void process() = 0;
    /// Whether a package has to wait until no position of its instrument is still being downloaded.
    virtual bool onlyDownloadedPackagesCanProceed() const { return false; }

    /// Empties the three lists.
    void reset();

    void addWaitingPackage(const Package& package) { addWaitingPackages({package}); }
    void addWaitingPackages(const Packages& packages);
    /// Whether one of them may proceed.
    bool hasWaitingPackages() const;
    /// With those that are abandoned.
    Packages removeWaitingPackagesThatHaveBeenCancelled();
    /// Null when none may proceed. One that had to wait for its instrument is not entered as processing.
    Package moveNextWaitingPackageToProcessing();

    /// An empty filter takes all.
    Packages getProcessingPackages(const Filter& matches = {}) const;
    /// Null when there is none.
    Package getProcessingPackageForKey(const std::string& instrumentId, const std::string& micPositionId) const;
    // These two look at the tasks, and so are for the downloader's thread.
    Package getProcessingPackageForTask(const DownloadTask& task) const;
    Packages getProcessingPackagesThatFinishedDownloading() const;

    int getNumberOfPackagesInProcessing() const;
    void moveProcessingPackageToProcessed(const Package& package);
    void moveProcessingPackageToWaiting(const Package& package);
    void discardProcessingPackage(const Package& package);

    bool hasProcessedPackages() const;
    /// Null when there is none.
    Package removeProcessedPackage();

    /// Those that a drive has kept when their packages were dropped, also by an earlier process: one that was silent or
    /// missing as soon as it is back, and one that has refused only at the next start.
    void deleteKeptDownloads();

protected:
    /// Takes the matching packages out of the waiting list.
    Packages removeWaitingPackages(const Filter& matches);

    /// Its position has left the library, or was imported from elsewhere. It just ends, and nothing is deleted.
    bool isAbandoned(const QvContentPackage& package) const;
    /// Cancels those that the user no longer wants.
    void cancelWaitingPackages();
    /// The same, and holds back those that have to wait.
    void reviewWaitingPackages();
    /// Why it has to wait, in one sentence, or nothing.
    virtual std::string describeObstacle(QvContentPackage& package) const;
    void holdBackIfObstructed(QvContentPackage& package) const;
    /// Puts a package that was taken back, because of that obstacle.
    void letWait(const Package& package, const std::string& obstacle);
    /// Whether a package has failed because its disk has gone. Then it waits again.
    bool isHeldBackAfterFailure(const Package& package);
    /// As `moveNextWaitingPackageToProcessing`, without those that are abandoned. Throws `Exit`.
    Package takeNextPackage();
    void throwIfExiting() const;

    /// Thrown where a drive has stopped answering.
    struct SilentDrive
    {
    };

    // Nothing but these two touches a package's drives. The work runs on a thread of its own, which is left behind with
    // a drive that stops answering: so it owns what it uses, and asks whether to stop. Until that thread has come back,
    // nobody else works at the same place. They throw `Exit`, `SilentDrive` or what the work throws.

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
    /// The answer, or that a drive gives none. Nothing for a package without folders.
    std::string askDrives(const QvContentPackage& package,
                          std::function<std::string(const PackageFolders& folders)> question) const;
    /// Runs one step of the package, which waits again when a drive stops answering meanwhile.
    void runStep(const Package& package, const std::function<void()>& step);

    void setStatusAndSave(const QvContentPackage& package, Status status) const;
    /// Ends the package, and deletes what it has downloaded. Its position is IMPORTED again if it is installed, and
    /// else AVAILABLE.
    void drop(const Package& package, Result result);
    void cancel(const Package& package);
    /// The files of all other positions.
    std::vector<std::string> listOtherFiles(const QvContentPackage& package) const;
    /// Drops it and throws `QvDownloadError`, with the exception that is being handled, if any, nested in it.
    [[noreturn]] void fail(const Package& package, Result result, const std::string& message);
    /// Fails a package that has none.
    PackageFolders requireFolders(const Package& package, Result failure);

    QvLibraryModel& library;
    const std::stop_token exitRequest;

private:
    void waitFor(DriveWork work) const;
    void holdBack(QvContentPackage& package, const std::string& obstacle) const;
    /// False when its drive is off or refuses.
    bool deleteDownload(const QvContentPackage& package, const std::string& folder);
    bool canProceed(const Package& package) const;
    Package findProcessingPackage(const Filter& matches) const;

    mutable std::mutex mutex;
    std::set<std::string> refusedDeletions;
    std::deque<Package> waitingPackages;
    Packages processingPackages;
    std::deque<Package> processedPackages;
};

} // namespace Sampler
