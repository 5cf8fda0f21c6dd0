// Connects an instrument to its section of the mixer page. Owns the controllers for the strips of the instrument's
// microphone positions and effect buses.

#pragma once

#include "QvFrontend/Mixer/Strips/QvMixerFXPositionController.h"
#include "QvFrontend/Mixer/Strips/QvMixerMicPositionController.h"
#include "QvFrontend/QvControllerBubblingNode.h"

namespace Sampler
{

class QvMixerSection;

/// Calls onMixerUnwrapButtonClicked() of its parent whenever the width of the instrument's section may have changed.
/// The mixer page then arranges all sections again.
class QvMixerInstrumentController : public StripController, public QvControllerBubblingNode
{
public:
    class Listener
    {
    public:
        /// Called when the user clicks "Merge". The button stays on until the listener switches it off.
        virtual void micMergeButtonClicked(QvMixerInstrumentController& controller) = 0;

    protected:
        ~Listener() = default;
    };

    QvMixerInstrumentController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                                QvControllerBubblingNode* parentNode);

    /// If all microphone positions are off, switches the first one on.
    void bind(std::shared_ptr<QvInstrumentModel> instrumentModel, QvMixerSection& mixerSection);

    QvInstrumentModel* getInstrumentModel() const { return instrument.get(); }
    QvMixerSection* getMixerSection() const { return section; }

    /// Adds an effect bus with a convolution to the instrument. Only tests call this, because there is no button for it
    /// yet.
    void onAddFXChannelValueChanged();

    Listener* listener = nullptr;

private:
    void bindMainStrip();
    void switchOnFirstPositionIfAllAreOff();
    void micPositionListChanged();
    void fxPositionListChanged();
    void onUnwrapValueChanged();
    void onMergeValueChanged();
    /// Switches on the level meters of the microphone positions and effect buses if their strips are visible.
    /// Otherwise, switches them off.
    void updateVolumeRefresh();

    std::shared_ptr<QvInstrumentModel> instrument;
    QvMixerSection* section = nullptr;
    // The controllers are in the same order as the instrument's microphone positions and effect buses.
    std::vector<std::unique_ptr<QvMixerMicPositionController>> micPositionControllers;
    std::vector<std::unique_ptr<QvMixerFXPositionController>> fxPositionControllers;
};

} // namespace Sampler
