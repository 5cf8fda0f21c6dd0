#include "QvBackend/Download/DownloadingStage/QvDownloaderDownloadingStage.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Exceptions/ExceptionUtils.h"
#include "Backend/Strings/StringUtils.h"
#include "Backend/Utilities/DiskSpace.h"
#include "Drives.h"
#include "QvBackend/Download/QvDownloadError.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Shop/QvShopModel.h"

#include <filesystem>

namespace Sampler
{
namespace
{

using Download = QvContentPackage::Download;
using StringUtils::appendPath;

constexpr int defaultConcurrentDownloads = 2;
/// The part of a package's progress that stands for the download of the metadata. The rest stands for the download of
/// the samples.
constexpr double metadataShare = 0.05;

/// Returns true if another attempt would fail too, for example with 404 (Not Found). The only client errors that are
/// worth another attempt are 408 (Request Timeout) and 429 (Too Many Requests).
bool isRefusal(int statusCode)
{
    return statusCode >= 400 && statusCode <= 499 && statusCode != 408 && statusCode != 429;
}

/// Returns true for client and server errors. Any other response is saved as the requested archive. If it isn't an
/// archive, unpacking fails later.
bool isFailure(int statusCode)
{
    return statusCode >= 400 && statusCode <= 599;
}

std::string describeProblem(const Download& download)
{
    if (const auto& problem = download.task->getProblem(); !problem.empty())
        return problem;
    const int answer = download.statusCode;
    return StringUtils::concat("Server error ", answer, isRefusal(answer) ? " for " + download.address : "");
}

/// Returns the download that has failed, or null if there is none. If both downloads have failed, prefers one that
/// couldn't write its file.
const Download* findFailure(const QvContentPackage& package)
{
    const Download* found = nullptr;
    for (const auto* download : {&package.metadataDownload, &package.samplesDownload})
        if (download->hasFailed && (found == nullptr || download->task->hasFailedToWrite()))
            found = download;
    return found;
}

/// Returns the first line of the innermost exception's message.
std::string describeProblem(const std::exception& error)
try
{
    std::rethrow_if_nested(error);
    return StringUtils::split(error.what(), "\n").front();
}
catch (const std::exception& cause)
{
    return describeProblem(cause);
}

std::string describeStatusCodes(const QvContentPackage& package)
{
    std::vector<std::string> sentences;
    for (const auto& [name, statusCode] : {std::pair("Metadata", package.metadataDownload.statusCode.load()),
                                           std::pair("Samples", package.samplesDownload.statusCode.load())})
        if (statusCode != Download::NO_TASK)
            sentences.push_back(StringUtils::concat(name, " status code: ", statusCode, "."));
    return StringUtils::join(sentences, " ");
}

/// Returns the total size of the archives that earlier attempts have left in the folder.
std::int64_t countReceivedBytes(const std::string& folder)
{
    std::int64_t count = 0;
    for (const auto* archive : {QvContentPackage::METADATA_ARCHIVE, QvContentPackage::SAMPLES_ARCHIVE})
    {
        std::error_code missing;
        const auto size = std::filesystem::file_size(appendPath(folder, archive), missing);
        count += missing ? 0 : static_cast<std::int64_t>(size);
    }
    return count;
}

} // namespace

/// Stores the progress and the result of one download in its package. The package owns this listener, and ends the
/// download before it destroys the listener.
class QvDownloaderDownloadingStage::PackageListener final : public DownloadTask::Listener
{
public:
    PackageListener(const QvDownloaderDownloadingStage& owner, QvContentPackage& ofPackage, Download& ofDownload)
        : stage(owner), package(ofPackage), download(ofDownload)
    {
    }

    void progress(const DownloadTask& task, std::int64_t bytesDownloaded, std::int64_t totalLength) override
    {
        download.statusCode = task.statusCode();
        if (isFailure(task.statusCode()))
            return;
        download.received = bytesDownloaded;
        stage.progress(package, download,
                       totalLength > 0 ? static_cast<double>(bytesDownloaded) / static_cast<double>(totalLength) : 0);
    }

    void finished(const DownloadTask& task) override
    {
        download.statusCode = task.statusCode();
        download.hasFailed = task.hadError() || isFailure(task.statusCode());
        if (!download.hasFailed)
            stage.progress(package, download, 1);
    }

private:
    const QvDownloaderDownloadingStage& stage;
    QvContentPackage& package;
    Download& download;
};

QvDownloaderDownloadingStage::QvDownloaderDownloadingStage(Context stageContext, QvShopModel& shopModel)
    : QvDownloaderStage(std::move(stageContext)), shop(shopModel)
{
}

QvDownloaderDownloadingStage::~QvDownloaderDownloadingStage()
{
    const auto packages = getProcessingPackages();
    std::ranges::for_each(packages, &QvContentPackage::requestStop);
    std::ranges::for_each(packages, &QvContentPackage::releaseTasks);
}

void QvDownloaderDownloadingStage::process()
{
    for (const auto& package : getProcessingPackages())
        pauseOrCancel(package);
    for (const auto& package : getProcessingPackagesThatFinishedDownloading())
        collect(package);

    const int setting = library.maxNumberOfConcurrentDownloads.get();
    const int limit = setting == -1 ? defaultConcurrentDownloads : setting;
    const auto isFull = [&] { return std::ssize(getRunningPackages()) >= limit; };
    mustWait = isFull();
    reviewWaitingPackages();
    while (!isFull())
    {
        const auto package = takeNextPackage();
        if (!package)
            break;
        runStep(package, [&] { start(package); });
    }
}

std::string QvDownloaderDownloadingStage::describeObstacle(QvContentPackage& package) const
{
    const auto obstacle = QvDownloaderStage::describeObstacle(package);
    const bool isRestarted = package.micPosition->getInstallationStatus() == Status::RESTARTED;
    return obstacle.empty() && mustWait && isRestarted ? "Waiting for other downloads" : obstacle;
}

QvDownloaderStage::Packages QvDownloaderDownloadingStage::getRunningPackages() const
{
    auto packages = getProcessingPackages();
    std::erase_if(packages,
                  [this](const Package& each)
                  {
                      const auto folders = PackageFolders::find(*each);
                      return folders && !isDriveThere(folders->download, exitRequest);
                  });
    return packages;
}

void QvDownloaderDownloadingStage::pauseOrCancel(const Package& package)
{
    auto& position = *package->micPosition;
    if (isAbandoned(*package))
    {
        package->releaseTasks();
        discardProcessingPackage(package);
    }
    else if (position.downloadCancelRequested)
    {
        cancel(package);
    }
    else if (position.downloadPausedByUser.get())
    {
        package->releaseTasks();
        position.installationResult.set(Result::PAUSED_BY_USER);
        setStatusAndSave(*package, Status::INTERRUPTED);
    }
}

void QvDownloaderDownloadingStage::collect(const Package& package)
{
    if (const auto* failed = findFailure(*package))
    {
        const auto problem = describeProblem(*failed);
        const bool isDiskFull = failed->task->hasFailedToWrite() && !failed->task->hasLostDisk() &&
                                askDrives(*package, &PackageFolders::describeLostVolume).empty();
        if (isDiskFull || isRefusal(failed->statusCode))
        {
            package->releaseTasks();
            fail(package, Result::FAILED_DOWNLOADING, problem);
        }
        failDownloadPackage(*package, problem);
    }
    package->releaseTasks();

    const bool isInterrupted = package->micPosition->getInstallationStatus() == Status::INTERRUPTED;
    package->micPosition->setInstallationProgress(isInterrupted ? 0 : 100);
    moveProcessingPackageToProcessed(package);
    if (isInterrupted)
        return;
    package->micPosition->firstDownloadFailureTime.set(0);
    setStatusAndSave(*package, Status::DOWNLOADED);
}

void QvDownloaderDownloadingStage::start(const Package& package)
{
    package->lastDownloadFailure = QvContentPackage::neverFailed;
    const auto folders = requireFolders(package, Result::FAILED_DOWNLOADING);
    try
    {
        prepareFolder(*package, folders);
    }
    catch (const std::exception&)
    {
        // If the disk has disappeared, the user may connect it again. So failDownloadPackage() only interrupts the
        // download, and it is tried again later. If there is another reason, fail() ends the download.
        if (const auto problem = askDrives(*package, &PackageFolders::describeLostVolume); !problem.empty())
            return failDownloadPackage(*package, problem);
        fail(package, Result::FAILED_DOWNLOADING, "Cannot download " + package->describe());
    }

    setStatusAndSave(*package, Status::DOWNLOADING);
    try
    {
        startTransfers(*package, folders.download);
    }
    catch (const std::exception& error)
    {
        package->releaseTasks();
        throwIfExiting();
        report(ConsoleMessageSeverity::WARNING, "Download Warning", "Failure during download.",
               ExceptionUtils::getWhat(error));
        failDownloadPackage(*package, describeProblem(error));
    }
}

void QvDownloaderDownloadingStage::prepareFolder(QvContentPackage& package, const PackageFolders& folders)
{
    const auto size = package.metadataOnly ? 0 : package.micPosition->onlineContentSize.get();
    const bool isNew = package.micPosition->getInstallationStatus() == Status::ACCEPTED;
    const auto prepare = [=](const PackageFolders& found, const std::stop_token& stop)
    {
        if (const auto problem = found.describeMissingVolume(); !problem.empty())
            throw std::runtime_error(problem);
        // Delete the remains of an earlier download. Otherwise they would be installed together with the new files.
        if (isNew)
            QvBackendFileManager::deleteFolderRecursive(found.download, stop);
        QvBackendFileManager::createDirectoryIfNotExists(found.download);

        if (const auto problem = found.describeInstallationObstacle(size); !problem.empty())
            throw std::runtime_error(problem);

        // The archives and the unpacked files need space at the same time, so the size counts twice. Archives of
        // earlier attempts will be overwritten, so their space is available too.
        const auto received = countReceivedBytes(found.download);
        const auto needed = std::max<std::int64_t>(2 * size - received, 0);
        if (const auto missing = describeMissingSpace(found.download, needed); !missing.empty())
            throw std::runtime_error("The download " + missing);
        return received;
    };
    package.mostReceived = std::max(package.mostReceived, workIn(folders, prepare));
}

void QvDownloaderDownloadingStage::startTransfers(QvContentPackage& package, const std::string& folder)
{
    // The player may have been started before the network was available, so check the connection again.
    if (!shop.isConnectedToTheInternet())
        shop.updateOnlineConnectionStatus(exitRequest);

    auto metadata = shop.getMetadataDownloadURL(package.instrumentId, package.micPositionId);
    auto samples = package.metadataOnly ? std::nullopt : std::optional(requestSamples(package));

    startTask(package, package.metadataDownload, std::move(metadata),
              appendPath(folder, QvContentPackage::METADATA_ARCHIVE));
    if (samples)
        startTask(package, package.samplesDownload, std::move(*samples),
                  appendPath(folder, QvContentPackage::SAMPLES_ARCHIVE));
}

HttpRequest QvDownloaderDownloadingStage::requestSamples(const QvContentPackage& package)
try
{
    return {.url = encodeSpaces(shop.getSamplesDownloadURL(package.instrumentId, package.micPositionId, exitRequest))};
}
catch (const std::exception&)
{
    std::throw_with_nested(QvDownloadError("Invalid address preventing samples download of " + package.describe()));
}

void QvDownloaderDownloadingStage::startTask(QvContentPackage& package, Download& download, HttpRequest request,
                                             std::string targetPath)
{
    download.statusCode = 0;
    download.address = request.url.substr(0, request.url.find('?'));
    download.listener = std::make_unique<PackageListener>(*this, package, download);
    download.task =
        std::make_unique<DownloadTask>(std::move(request), std::move(targetPath), *download.listener, exitRequest);
}

void QvDownloaderDownloadingStage::progress(QvContentPackage& package, Download& download, double fraction) const
{
    const std::lock_guard lock(package.reportMutex);
    download.progress = fraction;

    const double metadata = package.metadataDownload.progress, samples = package.samplesDownload.progress;
    const double whole = package.metadataOnly ? metadata : metadataShare * metadata + (1 - metadataShare) * samples;
    package.micPosition->setInstallationProgress(static_cast<float>(100 * whole));

    // The player gives up on a download several hours after its first failure. Forget this failure only if an attempt
    // has received more data than all earlier ones. Otherwise, a download that always stops at the same place would be
    // tried again forever.
    if (package.metadataDownload.received + package.samplesDownload.received <= package.mostReceived)
        return;
    package.firstDownloadFailure = QvContentPackage::neverFailed;
    if (package.micPosition->firstDownloadFailureTime.set(0))
        library.saveToFile();
}

void QvDownloaderDownloadingStage::failDownloadPackage(QvContentPackage& package, const std::string& problem) const
{
    auto& position = *package.micPosition;
    package.lastDownloadFailure = QvContentPackage::Clock::now();
    if (package.firstDownloadFailure.load() == QvContentPackage::neverFailed)
        package.firstDownloadFailure = package.lastDownloadFailure.load();
    if (position.firstDownloadFailureTime.equals(0))
        position.firstDownloadFailureTime.set(getSystemTime());

    position.setInstallationProgress(0);
    position.installationResult.set(Result::FAILED_DOWNLOADING);
    position.downloadProblem.set(problem);
    setStatusAndSave(package, Status::INTERRUPTED);
    report(ConsoleMessageSeverity::WARNING, "Download Warning", "Package failed to download",
           "Failed to download package for " + package.describe() + ". " + describeStatusCodes(package) + "\n" +
               problem);
}

} // namespace Sampler
