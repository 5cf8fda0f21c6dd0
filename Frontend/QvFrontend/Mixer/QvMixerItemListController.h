// Keeps a section and its controller for every instrument and every remote, in the models' order.

#pragma once

#include "QvFrontend/Mixer/QvMicPositionRemoteController.h"
#include "QvFrontend/Mixer/QvMixerInstrumentController.h"

namespace Sampler
{

class QvMixerView;
class QvSamplerModel;

class QvMixerItemListController : public Controller,
                                  public Undoable,
                                  public QvControllerBubblingNode,
                                  public QvMixerInstrumentController::Listener
{
public:
    QvMixerItemListController(MasterController& masterController, juce::UndoManager& instanceUndoManager);

    /// Both outlive the controller. The sections belong to the view.
    void bind(QvMixerView& mixerView, QvSamplerModel& model);
    void unwrapAllInstruments();

    /// Lays out both lists.
    void onMixerUnwrapButtonClicked() override;
    void micMergeButtonClicked(QvMixerInstrumentController& controller) override;

private:
    void onInstrumentsChanged();
    void onMicRemotesChanged();
    void onReadonlyFlagSet();

    QvMixerView* view = nullptr;
    QvSamplerModel* samplerModel = nullptr;
    std::vector<std::unique_ptr<QvMixerInstrumentController>> instrumentControllers;
    std::vector<std::unique_ptr<QvMicPositionRemoteController>> micRemoteControllers;
};

} // namespace Sampler
