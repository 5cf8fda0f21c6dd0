#include "QvFrontend/ArticulationOptions/QvPolyMapPresetOptionsController.h"

namespace Sampler
{

QvPolyMapPresetOptionsController::QvPolyMapPresetOptionsController(MasterController& masterController,
                                                                   juce::UndoManager& instanceUndoManager)
    : Controller(masterController), Undoable(instanceUndoManager)
{
}

void QvPolyMapPresetOptionsController::bindFrontend(QvPolyMapPresetOptionsView&) {}

void QvPolyMapPresetOptionsController::bindBackend(QvPolyMapPresetModel&, QvSamplerModel&) {}

void QvPolyMapPresetOptionsController::unbindBackend() {}

} // namespace Sampler
