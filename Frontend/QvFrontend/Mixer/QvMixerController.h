// The controller of the mixer page. Switches between the two lists of the page: one shows the instruments, and the
// other shows the microphone positions.

#pragma once

#include "QvFrontend/Mixer/QvMixerItemListController.h"

namespace Sampler
{

class QvMixerController : public Controller, public Undoable
{
public:
    QvMixerController(MasterController& masterController, juce::UndoManager& instanceUndoManager);

    void bind(QvMixerView& mixerView, QvSamplerModel& samplerModel);
    /// Shows the strips of all microphone positions and effect buses.
    void unwrapAllInstruments() { itemListController.unwrapAllInstruments(); }

private:
    QvMixerItemListController itemListController;
};

} // namespace Sampler
