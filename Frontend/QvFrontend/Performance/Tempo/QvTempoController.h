// Connects the tempo panel to an instrument.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"

namespace Sampler
{

class QvInstrumentModel;
class QvTempoComponent;

class QvTempoController : public Controller, public Undoable
{
public:
    QvTempoController(MasterController& masterController, juce::UndoManager& instanceUndoManager);

    /// The panel outlives the controller.
    void bind(QvTempoComponent& tempoPanel);
    /// The instrument is held weakly.
    void bindBackend(QvInstrumentModel& shownInstrument);
    /// The panel keeps what it shows, and changes nothing any more.
    void unbindBackend();

private:
    void showInstrument();

    QvTempoComponent* panel = nullptr;
    std::weak_ptr<QvInstrumentModel> instrument;
};

} // namespace Sampler
