// Connects the preset's option page to one poly-map preset at a time.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"

namespace Sampler
{

class QvPolyMapPresetModel;
class QvPolyMapPresetOptionsView;
class QvSamplerModel;

class QvPolyMapPresetOptionsController : public Controller, public Undoable
{
public:
    QvPolyMapPresetOptionsController(MasterController& masterController, juce::UndoManager& instanceUndoManager);

    void bindFrontend(QvPolyMapPresetOptionsView& optionsView);
    void bindBackend(QvPolyMapPresetModel& preset, QvSamplerModel& samplerModel);
    void unbindBackend();
};

} // namespace Sampler
