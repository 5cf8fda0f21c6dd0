// Connects the header bar to the instance.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"
#include "QvFrontend/QvControllerBubblingNode.h"

namespace Sampler
{

class QvHeaderBarView;
class QvSamplerModel;

class QvHeaderBarController : public Controller, public Undoable, public QvControllerBubblingNode
{
public:
    QvHeaderBarController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                          QvControllerBubblingNode* parentNode);

    void bind(QvHeaderBarView& headerView, QvSamplerModel& samplerModel);
};

} // namespace Sampler
