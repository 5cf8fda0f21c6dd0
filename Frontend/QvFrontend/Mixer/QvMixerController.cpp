#include "QvFrontend/Mixer/QvMixerController.h"

#include "QvFrontend/Mixer/QvMixerView.h"

namespace Sampler
{

QvMixerController::QvMixerController(MasterController& masterController, juce::UndoManager& instanceUndoManager)
    : Controller(masterController),
      Undoable(instanceUndoManager),
      itemListController(masterController, instanceUndoManager)
{
}

void QvMixerController::bind(QvMixerView& mixerView, QvSamplerModel& samplerModel)
{
    itemListController.bind(mixerView, samplerModel);
    addComponentChangeListener(mixerView.mixerMainButton, [&] { mixerView.showList(mixerView.instrumentsViewport); });
    addComponentChangeListener(mixerView.micRemoteButton, [&] { mixerView.showList(mixerView.micRemotesViewport); });
    mixerView.showList(mixerView.instrumentsViewport);
}

} // namespace Sampler
