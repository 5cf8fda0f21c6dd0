// Connects the articulation map to the instance.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"
#include "QvFrontend/QvControllerBubblingNode.h"

namespace Sampler
{

class QvArticulationMapView;
class QvSamplerModel;

class QvArticulationMapController : public Controller, public Undoable, public QvControllerBubblingNode
{
public:
    QvArticulationMapController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                                QvControllerBubblingNode* parentNode);

    void bind(QvArticulationMapView& mapView, QvSamplerModel& samplerModel);
};

} // namespace Sampler
