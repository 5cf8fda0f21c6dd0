// Connects the mixer page to the instance.

#pragma once

#include "QvFrontend/Mixer/QvMixerItemListController.h"

namespace Sampler
{

class QvMixerController : public Controller, public Undoable
{
public:
    QvMixerController(MasterController& masterController, juce::UndoManager& instanceUndoManager);

    void bind(QvMixerView& mixerView, QvSamplerModel& samplerModel);
    /// Opens the section of every instrument.
    void unwrapAllInstruments() { itemListController.unwrapAllInstruments(); }

private:
    QvMixerItemListController itemListController;
};

} // namespace Sampler
