#include "QvFrontend/ArticulationOptions/QvArticulationOptionsController.h"

namespace Sampler
{

QvArticulationOptionsController::QvArticulationOptionsController(MasterController& masterController,
                                                                 juce::UndoManager& instanceUndoManager)
    : Controller(masterController), Undoable(instanceUndoManager)
{
}

void QvArticulationOptionsController::bindFrontend(QvArticulationOptionsView&) {}

void QvArticulationOptionsController::bindBackend(QvArticulationModel&, QvInstrumentModel&, QvSamplerModel&) {}

void QvArticulationOptionsController::unbindBackend() {}

} // namespace Sampler
