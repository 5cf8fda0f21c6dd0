#include "QvFrontend/Console/QvConsoleController.h"

namespace Sampler
{

QvConsoleController::QvConsoleController(MasterController& masterController, juce::UndoManager& instanceUndoManager)
    : Controller(masterController), Undoable(instanceUndoManager)
{
}

void QvConsoleController::bind(QvConsoleView&, QvConsoleModel&) {}

} // namespace Sampler
