// Connects an instrument to its section, and owns the controllers of the strips that it unwraps into.

#pragma once

#include "QvFrontend/Mixer/Strips/QvMixerFXPositionController.h"
#include "QvFrontend/Mixer/Strips/QvMixerMicPositionController.h"
#include "QvFrontend/QvControllerBubblingNode.h"

namespace Sampler
{

class QvMixerSection;

/// It raises onMixerUnwrapButtonClicked() whenever its section's natural width may have changed.
class QvMixerInstrumentController : public StripController, public QvControllerBubblingNode
{
public:
    class Listener
    {
    public:
        /// The button is on, and stays on until the listener switches it off.
        virtual void micMergeButtonClicked(QvMixerInstrumentController& controller) = 0;

    protected:
        ~Listener() = default;
    };

    QvMixerInstrumentController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                                QvControllerBubblingNode* parentNode);

    /// Switches the first microphone position on if all are off.
    void bind(std::shared_ptr<QvInstrumentModel> instrumentModel, QvMixerSection& mixerSection);

    QvInstrumentModel* getInstrumentModel() const { return instrument.get(); }
    QvMixerSection* getMixerSection() const { return section; }

    /// Adds a convolution bus to the instrument. No widget asks for that.
    void onAddFXChannelValueChanged();

    Listener* listener = nullptr;

private:
    void bindMainStrip();
    void switchOnFirstPositionIfAllAreOff();
    void micPositionListChanged();
    void fxPositionListChanged();
    void onUnwrapValueChanged();
    void onMergeValueChanged();
    /// The meters of a wrapped section rest.
    void updateVolumeRefresh();

    std::shared_ptr<QvInstrumentModel> instrument;
    QvMixerSection* section = nullptr;
    // Entry i serves the instrument's i-th position or bus, on the section's i-th strip of that kind.
    std::vector<std::unique_ptr<QvMixerMicPositionController>> micPositionControllers;
    std::vector<std::unique_ptr<QvMixerFXPositionController>> fxPositionControllers;
};

} // namespace Sampler
