// Manages the sections of the mixer page. Each section belongs to an instrument, or to all microphone positions with
// the same name.
//
// Also merges microphone positions. A merge continues even if its instrument is removed.

#pragma once

#include "QvFrontend/Mixer/Merge/QvMicMergeSetupWindow.h"
#include "QvFrontend/Mixer/QvMicPositionRemoteController.h"
#include "QvFrontend/Mixer/QvMixerInstrumentController.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

class QvMicMergeProgressWindow;
class QvMixerView;
class QvSamplerModel;

class QvMixerItemListController : public Controller,
                                  public Undoable,
                                  public QvControllerBubblingNode,
                                  public QvMicMergeSetupWindow::Listener,
                                  public QvMixerInstrumentController::Listener
{
public:
    QvMixerItemListController(MasterController& masterController, juce::UndoManager& instanceUndoManager);
    /// Cancels a running merge, and waits until it has stopped.
    ~QvMixerItemListController() override;

    /// `mixerView` and `model` must outlive the controller.
    void bind(QvMixerView& mixerView, QvSamplerModel& model);
    void unwrapAllInstruments();

    /// Called when the width of a section may have changed. Arranges the sections again.
    void onMixerUnwrapButtonClicked() override;
    void micMergeButtonClicked(QvMixerInstrumentController& controller) override;
    /// Starts a merge and returns immediately. Doesn't start if no microphone position can be heard, because there is
    /// nothing to merge.
    void startMicMerge(const juce::String& name) override;
    void cancel() override { setMergingInstrument(nullptr); }

private:
    void onInstrumentsChanged();
    void onMicRemotesChanged();
    void onReadonlyFlagSet();
    void onMicMergeComplete();
    /// Switches on the "Merge" button of this instrument, and switches off the buttons of all others.
    void setMergingInstrument(std::shared_ptr<QvInstrumentModel> instrument);

    QvMixerView* view = nullptr;
    QvSamplerModel* samplerModel = nullptr;
    std::vector<std::unique_ptr<QvMixerInstrumentController>> instrumentControllers;
    std::vector<std::unique_ptr<QvMicPositionRemoteController>> micRemoteControllers;

    /// The instrument for which the user has opened the merge dialog. Remains set until the merge has ended. Null if
    /// there is no merge, or if the instrument has been removed.
    std::shared_ptr<QvInstrumentModel> mergingInstrument;
    std::unique_ptr<QvMicMergeProgressWindow> mergeRun;
    /// The dialog that tells the user that there is nothing to merge.
    Asking refusal;
};

} // namespace Sampler
