// Connects the mixer page to the instance.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"

namespace Sampler
{

class QvMixerView;
class QvSamplerModel;

class QvMixerController : public Controller, public Undoable
{
public:
    QvMixerController(MasterController& masterController, juce::UndoManager& instanceUndoManager);

    void bind(QvMixerView& mixerView, QvSamplerModel& samplerModel);
    /// Opens the section of every instrument.
    void unwrapAllInstruments();
};

} // namespace Sampler
