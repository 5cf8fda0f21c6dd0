// Keeps a section and its controller for every instrument and every remote, in the models' order. It also owns a merge,
// which may outlast the instrument that it began with.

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
    /// Cancels a running merge, and waits for it.
    ~QvMixerItemListController() override;

    /// Both outlive the controller. The sections belong to the view.
    void bind(QvMixerView& mixerView, QvSamplerModel& model);
    void unwrapAllInstruments();

    /// Lays out both lists.
    void onMixerUnwrapButtonClicked() override;
    void micMergeButtonClicked(QvMixerInstrumentController& controller) override;
    /// Returns at once. While no position is heard there is nothing to merge.
    void startMicMerge(const juce::String& name) override;
    void cancel() override { setMergingInstrument(nullptr); }

private:
    void onInstrumentsChanged();
    void onMicRemotesChanged();
    void onReadonlyFlagSet();
    void onMicMergeComplete();
    /// Its "Merge" button is the only one that is on.
    void setMergingInstrument(std::shared_ptr<QvInstrumentModel> instrument);

    QvMixerView* view = nullptr;
    QvSamplerModel* samplerModel = nullptr;
    std::vector<std::unique_ptr<QvMixerInstrumentController>> instrumentControllers;
    std::vector<std::unique_ptr<QvMicPositionRemoteController>> micRemoteControllers;

    /// From the opening of the dialog to the end of the run, or until it leaves the list.
    std::shared_ptr<QvInstrumentModel> mergingInstrument;
    std::unique_ptr<QvMicMergeProgressWindow> mergeRun;
    /// Says why an instrument can't be merged.
    Asking refusal;
};

} // namespace Sampler
