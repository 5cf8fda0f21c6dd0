// Connects the panel of the chord arranger with the instruments. One instrument detects the chords, and the others play
// the notes of these chords.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"

namespace Sampler
{

class QvInstrumentModel;
class QvMidiChordsArrangerComponent;
class QvSamplerModel;

/// While the panel is open, it is updated when instruments are added or removed, and when notes are played. The
/// settings of the arranger, such as the lead and bass instruments, are only read in bind().
class QvMidiChordsArrangerController : public Controller, public Undoable
{
public:
    QvMidiChordsArrangerController(juce::String panelName, MasterController& masterController,
                                   juce::UndoManager& instanceUndoManager);

    /// Call this only once. The panel and the sampler model must outlive the controller. The instrument may be
    /// destroyed earlier.
    void bind(QvMidiChordsArrangerComponent& arrangerPanel, QvInstrumentModel& arrangerInstrument,
              QvSamplerModel& samplerModel);
    /// Disconnects the panel from the models. Afterwards, its buttons have no effect.
    void unbindBackend();

    const juce::String name;

private:
    struct Role;
    struct Voice;
    static const Role activeRole, leadRole, bassRole;

    void bindVoiceRange(const Voice& voice, const QvInstrumentModel& arrangerInstrument);
    void bindInstantChord(const QvInstrumentModel& arrangerInstrument);
    void addRow(const QvInstrumentModel& instrument);
    void postInitLeadBassVoice();

    void onInstrumentAdded(std::size_t index);
    void onBeforeInstrumentRemoved(std::size_t index);
    void onHeldNotesChanged();

    void onVoiceRangeClicked(const Voice& voice, int range);
    void onInstantChordChanged();
    void onRetriggerButtonClicked();
    void onRoleButtonClicked(const Role& role);
    std::shared_ptr<QvInstrumentModel> findInstrument(const juce::String& rowId) const;

    QvSamplerModel* model = nullptr;
    std::weak_ptr<QvInstrumentModel> arranger;
    QvMidiChordsArrangerComponent* panel = nullptr;
};

} // namespace Sampler
