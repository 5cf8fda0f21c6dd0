// Connects the option pages to one articulation at a time.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"

namespace Sampler
{

class QvArticulationModel;
class QvArticulationOptionsView;
class QvInstrumentModel;
class QvSamplerModel;

class QvArticulationOptionsController : public Controller, public Undoable
{
public:
    QvArticulationOptionsController(MasterController& masterController, juce::UndoManager& instanceUndoManager);

    void bindFrontend(QvArticulationOptionsView& optionsView);
    void bindBackend(QvArticulationModel& articulation, QvInstrumentModel& instrument, QvSamplerModel& samplerModel);
    void unbindBackend();
};

} // namespace Sampler
