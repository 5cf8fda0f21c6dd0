// Connects a chord arranger's panel to the instrument that detects the chords, and to those that play them.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"

namespace Sampler
{

class QvInstrumentModel;
class QvMidiChordsArrangerComponent;
class QvSamplerModel;

/// It follows the list of instruments and the notes. The settings are shown as they were at bind().
class QvMidiChordsArrangerController : public Controller, public Undoable
{
public:
    QvMidiChordsArrangerController(juce::String panelName, MasterController& masterController,
                                   juce::UndoManager& instanceUndoManager);

    /// Once. The instrument is held weakly, and the other two outlive the controller.
    void bind(QvMidiChordsArrangerComponent& arrangerPanel, QvInstrumentModel& arrangerInstrument,
              QvSamplerModel& samplerModel);
    /// The panel does nothing afterwards.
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
