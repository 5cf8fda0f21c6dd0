#include "QvFrontend/ArticulationMap/QvArticulationMapController.h"

namespace Sampler
{

QvArticulationMapController::QvArticulationMapController(MasterController& masterController,
                                                         juce::UndoManager& instanceUndoManager,
                                                         QvControllerBubblingNode* parentNode)
    : Controller(masterController), Undoable(instanceUndoManager), QvControllerBubblingNode(parentNode)
{
}

void QvArticulationMapController::bind(QvArticulationMapView&, QvSamplerModel&) {}

} // namespace Sampler
