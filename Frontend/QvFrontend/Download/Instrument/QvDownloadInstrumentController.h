// Shows how far an instrument's installation has got, and cancels it.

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
    /// Never asks for a layout.
    bool update(const std::shared_ptr<QvLibraryInstrumentModel>& instrument);

private:
    using Status = QvLibraryInstallationStatus;

    void showStatus(Status status, bool isDownloading);
    void onCancelButtonClicked();
    /// Once a second while a position is being downloaded.
    void timerCallback() override;

    QvDownloadInstrumentView* view = nullptr;
    std::weak_ptr<QvLibraryInstrumentModel> model;
    Status shownStatus = Status::AVAILABLE;
    std::string problem;
    RemainingTime remainingTime;
};

} // namespace Sampler
