/*
 * Shows the installation of one instrument in its row. After bind(), each call of update()
 * refreshes the titles and the progress, but sets the status text only after a relevant change.
 * While a microphone position is downloading, a timer replaces that text every second with an
 * estimate of the remaining time.
 */
#include "QvFrontend/Download/Instrument/QvDownloadInstrumentController.h"

#include "QvBackend/Library/Series/QvLibraryInstrumentModel.h"
#include "QvFrontend/Download/DownloadTexts.h"
#include "QvFrontend/Download/Instrument/QvDownloadInstrumentView.h"

namespace Sampler
{

void QvDownloadInstrumentController::bind(QvDownloadInstrumentView& instrumentView)
{
    view = &instrumentView;
    addComponentChangeListener(view->cancelButton, [this] { onCancelButtonClicked(); });
}

bool QvDownloadInstrumentController::update(const std::shared_ptr<QvLibraryInstrumentModel>& instrument)
{
    model = instrument;

    juce::StringArray titles;
    bool isDownloading = false;
    for (const auto& position : instrument->micPositions.snapshot())
    {
        if (position->isInstalling())
            titles.add(position->title.get());
        // Looks at the single positions, because one can be downloading while the status of the
        // whole instrument is a different one.
        isDownloading |= position->getInstallationStatus() == Status::DOWNLOADING;
    }
    view->setTitles(instrument->title.get(), titles);
    view->setProgressBarValue(instrument->getInstallationProgress());

    const auto status = instrument->getInstallationStatus();
    auto newProblem = describeProblem(*instrument);
    // The running timer also records whether a download was shown last. Without this condition,
    // frequent updates would restart the timer again and again, and it might never fire. The
    // exchange comes first, so the new status is stored in every case.
    if (std::exchange(shownStatus, status) != status || isDownloading != isTimerRunning() || newProblem != problem)
    {
        // Must be stored before showStatus(), which reads it.
        problem = std::move(newProblem);
        showStatus(status, isDownloading);
    }
    return false;
}

void QvDownloadInstrumentController::showStatus(Status status, bool isDownloading)
{
    // A problem takes precedence over the name of the status. The comparison depends on the order
    // of the status values.
    const bool isNamed = status >= Status::UNPACKING && problem.empty();
    view->setStatusText(isNamed ? toInstallationStatusName(status) : problem);
    const bool isWaiting = status == Status::ACCEPTED && problem.empty();
    view->progressBar.setVisible(isNamed || isWaiting || status == Status::DOWNLOADING);

    if (isDownloading)
        startTimer(1000);
    else
        stopTimer();
}

void QvDownloadInstrumentController::timerCallback()
{
    // If the page is hidden, the timer stops. When the page is shown again, update() restarts the timer.
    const auto instrument = model.lock();
    // The instrument may have been destroyed since the last update, because the controller doesn't
    // keep it alive.
    if (instrument && view->isShowing())
        view->setStatusText(remainingTime.estimate(instrument->getInstallationProgress(), RemainingTime::Clock::now()) +
                            (problem.empty() ? "" : ". " + problem));
    else
        stopTimer();
}

void QvDownloadInstrumentController::onCancelButtonClicked()
{
    if (const auto instrument = model.lock())
        instrument->cancelDownloading();
    // Gives an immediate response to the click, even if the bar was hidden before.
    view->progressBar.setTextToDisplay("Canceling...");
    view->progressBar.setVisible(true);
}

} // namespace Sampler
