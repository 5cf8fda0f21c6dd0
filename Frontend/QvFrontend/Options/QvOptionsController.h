// Connects the settings page to the instance.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"

namespace Sampler
{

class QvOptionsView;
class QvSamplerModel;

class QvOptionsController : public Controller, public Undoable
{
public:
    QvOptionsController(MasterController& masterController, juce::UndoManager& instanceUndoManager);

    void bind(QvOptionsView& optionsView, QvSamplerModel& samplerModel);
};

} // namespace Sampler
