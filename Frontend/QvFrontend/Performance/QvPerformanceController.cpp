#include "QvFrontend/Performance/QvPerformanceController.h"

namespace Sampler
{

QvPerformanceController::QvPerformanceController(MasterController& masterController,
                                                 juce::UndoManager& instanceUndoManager)
    : Controller(masterController), Undoable(instanceUndoManager)
{
}

void QvPerformanceController::bind(QvPerformanceView&, QvSamplerModel&) {}

} // namespace Sampler
