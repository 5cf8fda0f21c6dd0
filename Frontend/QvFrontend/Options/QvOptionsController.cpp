#include "QvFrontend/Options/QvOptionsController.h"

#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Options/QvOptionsView.h"

namespace Sampler
{

QvOptionsController::QvOptionsController(MasterController& masterController, juce::UndoManager& instanceUndoManager)
    : Controller(masterController), Undoable(instanceUndoManager)
{
}

void QvOptionsController::bind(QvOptionsView& optionsView, QvSamplerModel& samplerModel)
{
    if (auto* deviceManager = samplerModel.getAudioDeviceManager())
        optionsView.showDevices(*deviceManager);
}

} // namespace Sampler
