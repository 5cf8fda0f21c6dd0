#include "QvBackend/Download/StoppedStage/QvDownloaderStoppedStage.h"

#include "Backend/Console/Reporting.h"
#include "QvBackend/Library/QvLibraryModel.h"

namespace Sampler
{
namespace
{

constexpr int defaultRetrySeconds = 600;
constexpr int defaultTimeoutSeconds = 36000;

int orDefault(int setting, int defaultSeconds)
{
    return setting == -1 ? defaultSeconds : setting;
}

std::int64_t getSecondsSince(std::int64_t failureTime)
{
    // The time may come from a file, and be any number.
    return (getFailureTime() - std::max<std::int64_t>(failureTime, 0)) / 1'000'000;
}

} // namespace

void QvDownloaderStoppedStage::process()
{
    // All are taken first, since those that keep waiting go back into the same list.
    while (takeNextPackage())
        continue;
    for (const auto& package : getProcessingPackages())
        examine(package);
}

void QvDownloaderStoppedStage::examine(const Package& package)
{
    auto& position = *package->micPosition;
    if (position.getInstallationStatus() != Status::STOPPED)
        setStatusAndSave(*package, Status::STOPPED);

    const bool isPaused = position.downloadPausedByUser.get();
    const auto nextAttempt = findNextAttempt(*package);
    position.nextDownloadTime.set(isPaused ? 0 : nextAttempt);
    if (position.downloadCancelRequested)
        cancel(package);
    else if (!isPaused && hasTimedOut(*package))
        giveUp(package);
    else if (!isPaused && nextAttempt <= getFailureTime())
        retry(package);
    else
        moveProcessingPackageToWaiting(package);
}

bool QvDownloaderStoppedStage::hasTimedOut(const QvContentPackage& package) const
{
    const auto firstFailure = package.micPosition->firstDownloadFailureTime.get();
    return firstFailure != 0 && getSecondsSince(firstFailure) >
                                    orDefault(library.timeoutFailedDownloadsAfterSeconds.get(), defaultTimeoutSeconds);
}

std::int64_t QvDownloaderStoppedStage::findNextAttempt(const QvContentPackage& package) const
{
    const auto lastFailure = package.lastDownloadFailureTime.load();
    const std::int64_t pause = orDefault(library.retryFailedDownloadsAfterSeconds.get(), defaultRetrySeconds);
    return lastFailure == 0 ? 0 : lastFailure + pause * 1'000'000;
}

void QvDownloaderStoppedStage::giveUp(const Package& package)
{
    report(ConsoleMessageSeverity::ERROR, "Download failure", "Could not download mic position",
           "Failed to download " + package->describe() + "\n" + package->micPosition->downloadProblem.get());
    package->micPosition->firstDownloadFailureTime.set(0);
    drop(package, Result::FAILED_DOWNLOADING);
}

void QvDownloaderStoppedStage::retry(const Package& package)
{
    package->micPosition->setInstallationProgress(0);
    setStatusAndSave(*package, Status::RESTARTED);
    moveProcessingPackageToProcessed(package);
    report(ConsoleMessageSeverity::INFO, "Download retry", "Retrying download of mic position",
           "Retrying download " + package->describe());
}

} // namespace Sampler
