// Takes the notes of an on-screen keyboard to the instance.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace Sampler
{

class QvInstrumentModel;
class QvMidiKeyboardComponent;
class QvSamplerModel;

class QvMidiKeyboardController : public Controller, public Undoable, private juce::MidiKeyboardState::Listener
{
public:
    QvMidiKeyboardController(MasterController& masterController, juce::UndoManager& instanceUndoManager);
    /// Ends the notes that the keyboard holds.
    ~QvMidiKeyboardController() override;

    /// Both outlive the controller. The keyboard plays on the channel of the selected instrument.
    void bind(QvMidiKeyboardComponent& keyboardPanel, QvSamplerModel& samplerModel);
    /// The instrument whose keys are to be marked.
    void bindBackend(QvInstrumentModel& instrument);
    void unbindBackend();

private:
    void followSelectedChannel();
    void handleNoteOn(juce::MidiKeyboardState*, int channel, int note, float velocity) override;
    void handleNoteOff(juce::MidiKeyboardState*, int channel, int note, float velocity) override;

    QvMidiKeyboardComponent* panel = nullptr;
    QvSamplerModel* model = nullptr;
};

} // namespace Sampler
