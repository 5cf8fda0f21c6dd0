// Shows the progress of an instrument's installation, and lets the user cancel it.

#pragma once

#include "Frontend/Controller.h"
#include "QvBackend/Library/Series/QvLibraryInstallationStatus.h"
#include "QvFrontend/Download/Instrument/RemainingTime.h"

namespace Sampler
{

class QvDownloadInstrumentView;
class QvLibraryInstrumentModel;

class QvDownloadInstrumentController : public Controller, private juce::Timer
{
public:
    void bind(QvDownloadInstrumentView& instrumentView);
    /// Always returns false, because the size of the row never changes. See DownloadRows.
    bool update(const std::shared_ptr<QvLibraryInstrumentModel>& instrument);

private:
    using Status = QvLibraryInstallationStatus;

    void showStatus(Status status, bool isDownloading);
    void onCancelButtonClicked();
    /// Updates the remaining time once a second during a download.
    void timerCallback() override;

    QvDownloadInstrumentView* view = nullptr;
    std::weak_ptr<QvLibraryInstrumentModel> model;
    Status shownStatus = Status::AVAILABLE;
    std::string problem;
    RemainingTime remainingTime;
};

} // namespace Sampler
