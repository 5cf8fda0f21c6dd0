// The controller of the mixer page. The user can switch between the instruments and the microphone positions.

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
