/*
 * Decides for each stopped package whether to cancel it, give it up, try it again or let it wait.
 * process() takes the packages out of the waiting list, and examine() sends each of them on. The
 * decision depends on the failure times in the package, on the requests of the user in its
 * position, and on two settings of the library.
 */
#include "QvBackend/Download/StoppedStage/QvDownloaderStoppedStage.h"

#include "Backend/Console/Reporting.h"
#include "QvBackend/Library/QvLibraryModel.h"

namespace Sampler
{
namespace
{

using std::chrono::seconds;
using Clock = QvContentPackage::Clock;

constexpr int defaultRetrySeconds = 600;
constexpr int defaultTimeoutSeconds = 36000;

seconds orDefault(int setting, int defaultSeconds)
{
    // Only -1 selects the default. 0 is a real setting, with which a failed package is tried again
    // at once.
    return seconds(setting == -1 ? defaultSeconds : setting);
}

} // namespace

void QvDownloaderStoppedStage::process()
{
    // Take all packages before examining them. examine() may put packages back into the waiting list, so a single loop
    // would never end.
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
    const auto pause = getTimeToNextAttempt(*package);
    // 0 means that no later attempt is planned, because the package is paused or due now.
    position.nextDownloadTime.set(isPaused || pause.count() == 0 ? 0 : getSystemTime() + pause.count());
    // The order matters. A cancellation also ends a paused package, while a pause holds off both
    // the timeout and the retry. The timeout comes before the retry, otherwise a package that is
    // due would never be given up.
    if (position.downloadCancelRequested)
        cancel(package);
    else if (!isPaused && hasTimedOut(*package))
        giveUp(package);
    else if (!isPaused && pause.count() == 0)
        retry(package);
    else
        moveProcessingPackageToWaiting(package);
}

bool QvDownloaderStoppedStage::hasTimedOut(const QvContentPackage& package) const
{
    // The cast drops fractions of a second, and the limit itself is still allowed. With the
    // default, 36000.9 seconds count as 36000 and pass, but 36001 seconds are too long.
    const auto firstFailure = package.firstDownloadFailure.load();
    return firstFailure != QvContentPackage::neverFailed &&
           std::chrono::duration_cast<seconds>(Clock::now() - firstFailure) >
               orDefault(library.timeoutFailedDownloadsAfterSeconds.get(), defaultTimeoutSeconds);
}

std::chrono::microseconds QvDownloaderStoppedStage::getTimeToNextAttempt(const QvContentPackage& package) const
{
    const auto lastFailure = package.lastDownloadFailure.load();
    if (lastFailure == QvContentPackage::neverFailed)
        return {};
    const auto nextAttempt =
        lastFailure + orDefault(library.retryFailedDownloadsAfterSeconds.get(), defaultRetrySeconds);
    // Never negative. With the default of 600 seconds, a failure 200 seconds ago leaves 400
    // seconds, and one 700 seconds ago gives 0.
    return std::max(std::chrono::duration_cast<std::chrono::microseconds>(nextAttempt - Clock::now()), {});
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
    // Set the status before the package moves on, so that the next stage finds it as RESTARTED.
    setStatusAndSave(*package, Status::RESTARTED);
    moveProcessingPackageToProcessed(package);
    report(ConsoleMessageSeverity::INFO, "Download retry", "Retrying download of mic position",
           "Retrying download " + package->describe());
}

} // namespace Sampler
