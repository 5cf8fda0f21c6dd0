#include "QvBackend/Download/DownloadingStage/QvDownloaderDownloadingStage.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Exceptions/ExceptionUtils.h"
#include "Backend/Strings/StringUtils.h"
#include "QvBackend/Download/QvDownloadError.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Shop/QvShopModel.h"

namespace Sampler
{
namespace
{

using Download = QvContentPackage::Download;
using StringUtils::appendPath;

constexpr int defaultConcurrentDownloads = 2;
/// Of a whole package's progress.
constexpr double metadataShare = 0.05;

/// Any other answer is taken for the archive, and fails when it is unpacked.
bool isFailure(int statusCode)
{
    return statusCode >= 500 && statusCode <= 599;
}

bool isGoingWell(const Download& download)
{
    return download.statusCode > 0 && !isFailure(download.statusCode) && !download.hasFailed;
}

/// Only this ends a run of failures, or a service that fails one of the two transfers would never be given up.
bool isGoingWell(const QvContentPackage& package)
{
    return isGoingWell(package.metadataDownload) && (package.metadataOnly || isGoingWell(package.samplesDownload));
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

} // namespace

/// The package owns it, and ends the task first.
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
        if (!isFailure(task.statusCode()))
            stage.progress(package, download,
                           totalLength > 0 ? static_cast<double>(bytesDownloaded) / static_cast<double>(totalLength)
                                           : 0);
    }

    void finished(const DownloadTask& task) override
    {
        download.hasFailed = task.hadError() || isFailure(task.statusCode());
        download.statusCode = task.statusCode();
        if (download.hasFailed)
            stage.failDownloadPackage(package);
        else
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
    cancelWaitingPackages();
    for (const auto& package : getProcessingPackages())
        pauseOrCancel(package);
    for (const auto& package : getProcessingPackagesThatFinishedDownloading())
        collect(package);

    const int setting = library.maxNumberOfConcurrentDownloads.get();
    const int limit = setting == -1 ? defaultConcurrentDownloads : setting;
    while (getNumberOfPackagesInProcessing() < limit)
    {
        const auto package = takeNextPackage();
        if (!package)
            break;
        start(package);
    }
}

void QvDownloaderDownloadingStage::cancelWaitingPackages()
{
    for (const auto& package : removeWaitingPackagesThatHaveBeenCancelled())
        if (!isAbandoned(*package))
            cancel(package);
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
    const bool hasFailed = package->metadataDownload.hasFailed || package->samplesDownload.hasFailed;
    if (hasFailed)
        failDownloadPackage(*package);
    package->releaseTasks();

    const bool isInterrupted = package->micPosition->getInstallationStatus() == Status::INTERRUPTED;
    package->micPosition->setInstallationProgress(isInterrupted ? 0 : 100);
    moveProcessingPackageToProcessed(package);
    if (!isInterrupted)
        setStatusAndSave(*package, Status::DOWNLOADED);
}

void QvDownloaderDownloadingStage::start(const Package& package)
{
    const auto folder = requireFolders(package, Result::FAILED_DOWNLOADING).download;
    try
    {
        // What an earlier download has left would be installed with this one.
        if (package->micPosition->getInstallationStatus() == Status::ACCEPTED)
            QvBackendFileManager::deleteFolderRecursive(folder, exitRequest);
        throwIfExiting();

        setStatusAndSave(*package, Status::DOWNLOADING);
        QvBackendFileManager::createDirectoryIfNotExists(folder);
        startTransfers(*package, folder);
    }
    catch (const std::exception& error)
    {
        package->releaseTasks();
        throwIfExiting();
        report(ConsoleMessageSeverity::WARNING, "Download Warning", "Failure during download.",
               ExceptionUtils::getWhat(error));
        failDownloadPackage(*package);
    }
}

void QvDownloaderDownloadingStage::startTransfers(QvContentPackage& package, const std::string& folder)
{
    // The player may have been started before the network was up.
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
    return {.url = encodeBlanks(shop.getSamplesDownloadURL(package.instrumentId, package.micPositionId, exitRequest))};
}
catch (const std::exception&)
{
    std::throw_with_nested(QvDownloadError("Invalid address preventing samples download of " + package.describe()));
}

void QvDownloaderDownloadingStage::startTask(QvContentPackage& package, Download& download, HttpRequest request,
                                             std::string targetPath)
{
    download.statusCode = 0;
    download.listener = std::make_unique<PackageListener>(*this, package, download);
    download.task = std::make_unique<DownloadTask>(std::move(request), std::move(targetPath), *download.listener);
}

void QvDownloaderDownloadingStage::progress(QvContentPackage& package, Download& download, double fraction) const
{
    const std::lock_guard lock(package.reportMutex);
    download.progress = fraction;

    const double metadata = package.metadataDownload.progress, samples = package.samplesDownload.progress;
    const double whole = package.metadataOnly ? metadata : metadataShare * metadata + (1 - metadataShare) * samples;
    package.micPosition->setInstallationProgress(static_cast<float>(100 * whole));

    if (!isGoingWell(package))
        return;
    package.lastDownloadFailureTime = 0;
    if (package.micPosition->firstDownloadFailureTime.set(0))
        library.saveToFile();
}

void QvDownloaderDownloadingStage::failDownloadPackage(QvContentPackage& package) const
{
    const std::lock_guard lock(package.reportMutex);
    if (isAbandoned(package))
        return;

    auto& position = *package.micPosition;
    const auto now = getFailureTime();
    package.lastDownloadFailureTime = now;
    if (position.firstDownloadFailureTime.equals(0))
        position.firstDownloadFailureTime.set(now);

    position.setInstallationProgress(0);
    position.installationResult.set(Result::FAILED_DOWNLOADING);
    setStatusAndSave(package, Status::INTERRUPTED);
    report(ConsoleMessageSeverity::WARNING, "Download Warning", "Package failed to download",
           "Failed to download package for " + package.describe() + ". " + describeStatusCodes(package));
}

} // namespace Sampler
