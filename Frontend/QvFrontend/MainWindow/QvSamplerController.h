// The top controller of an open editor.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/MasterController.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace Sampler
{

class QvSamplerModel;
class QvSamplerView;

/// Shows the instance in the main view at every tick, and takes the view's notes to the selected instrument's channel.
/// The view and the model outlive it.
class QvSamplerController : public MasterController, public Undoable, private juce::MidiKeyboardState::Listener
{
public:
    QvSamplerController(juce::UndoManager& instanceUndoManager, QvSamplerView& mainView, QvSamplerModel& samplerModel);
    /// Ends the notes that the view holds.
    ~QvSamplerController() override;

private:
    void refresh();
    void handleNoteOn(juce::MidiKeyboardState*, int channel, int note, float velocity) override;
    void handleNoteOff(juce::MidiKeyboardState*, int channel, int note, float velocity) override;

    QvSamplerView& view;
    QvSamplerModel& model;
};

} // namespace Sampler
