#include "QvFrontend/Mixer/QvMixerController.h"

namespace Sampler
{

QvMixerController::QvMixerController(MasterController& masterController, juce::UndoManager& instanceUndoManager)
    : Controller(masterController), Undoable(instanceUndoManager)
{
}

void QvMixerController::bind(QvMixerView&, QvSamplerModel&) {}

void QvMixerController::unwrapAllInstruments() {}

} // namespace Sampler
