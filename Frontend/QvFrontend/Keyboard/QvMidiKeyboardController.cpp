#include "QvFrontend/Keyboard/QvMidiKeyboardController.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Processing/Rendering/QvRendererModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Keyboard/QvMidiKeyboardComponent.h"

namespace Sampler
{

QvMidiKeyboardController::QvMidiKeyboardController(MasterController& masterController,
                                                   juce::UndoManager& instanceUndoManager)
    : Controller(masterController), Undoable(instanceUndoManager)
{
}

QvMidiKeyboardController::~QvMidiKeyboardController()
{
    if (panel == nullptr)
        return;
    panel->state.allNotesOff(0);
    panel->state.removeListener(this);
}

void QvMidiKeyboardController::bind(QvMidiKeyboardComponent& keyboardPanel, QvSamplerModel& samplerModel)
{
    panel = &keyboardPanel;
    model = &samplerModel;
    panel->state.addListener(this);
    addRefreshListener([this] { followSelectedChannel(); });
    followSelectedChannel();
}

void QvMidiKeyboardController::bindBackend(QvInstrumentModel&) {}

void QvMidiKeyboardController::unbindBackend() {}

void QvMidiKeyboardController::followSelectedChannel()
{
    const auto instrument = model->hasSelectedInstrument() ? model->getSelectedInstrument() : model->instruments.at(0);
    panel->keys.setMidiChannel(instrument != nullptr ? std::clamp(instrument->midiChannel.get(), 1, 16) : 1);
}

void QvMidiKeyboardController::handleNoteOn(juce::MidiKeyboardState*, int channel, int note, float velocity)
{
    model->getRenderer().getMidiKeyboardState().noteOn(channel, note, velocity);
}

void QvMidiKeyboardController::handleNoteOff(juce::MidiKeyboardState*, int channel, int note, float velocity)
{
    model->getRenderer().getMidiKeyboardState().noteOff(channel, note, velocity);
}

} // namespace Sampler
