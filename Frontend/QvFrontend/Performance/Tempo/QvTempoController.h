// Connects the tempo panel with an instrument.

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

    /// The panel must outlive the controller.
    void bind(QvTempoComponent& tempoPanel);
    /// Keeps only a weak pointer to the instrument.
    void bindBackend(QvInstrumentModel& shownInstrument);
    /// Disconnects the panel from the instrument. The panel still shows the last values, but its buttons have no
    /// effect.
    void unbindBackend();

private:
    void showInstrument();

    QvTempoComponent* panel = nullptr;
    std::weak_ptr<QvInstrumentModel> instrument;
};

} // namespace Sampler
