#include "QvFrontend/HeaderBar/QvHeaderBarController.h"

namespace Sampler
{

QvHeaderBarController::QvHeaderBarController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                                             QvControllerBubblingNode* parentNode)
    : Controller(masterController), Undoable(instanceUndoManager), QvControllerBubblingNode(parentNode)
{
}

void QvHeaderBarController::bind(QvHeaderBarView&, QvSamplerModel&) {}

} // namespace Sampler
