// Connects the performance page to the selected instrument.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"

namespace Sampler
{

class QvPerformanceView;
class QvSamplerModel;

class QvPerformanceController : public Controller, public Undoable
{
public:
    QvPerformanceController(MasterController& masterController, juce::UndoManager& instanceUndoManager);

    void bind(QvPerformanceView& performanceView, QvSamplerModel& samplerModel);
};

} // namespace Sampler
