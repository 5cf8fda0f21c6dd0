#include "QvFrontend/Mixer/QvMixerInstrumentController.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvFrontend/Mixer/QvMixerSection.h"

namespace Sampler
{
namespace
{

/// Adds or removes controllers at the end of the list until there are `count`. Returns false if the list already had
/// this length.
template <typename Child>
bool setCount(std::vector<std::unique_ptr<Child>>& children, std::size_t count, StripController& owner)
{
    if (children.size() == count)
        return false;
    while (children.size() < count)
        children.push_back(std::make_unique<Child>(*owner.getMasterController(), owner.getUndoManager()));
    children.resize(count);
    return true;
}

} // namespace

QvMixerInstrumentController::QvMixerInstrumentController(MasterController& masterController,
                                                         juce::UndoManager& instanceUndoManager,
                                                         QvControllerBubblingNode* parentNode)
    : StripController(masterController, instanceUndoManager), QvControllerBubblingNode(parentNode)
{
}

void QvMixerInstrumentController::bind(std::shared_ptr<QvInstrumentModel> instrumentModel, QvMixerSection& mixerSection)
{
    unbind();
    micPositionControllers.clear();
    fxPositionControllers.clear();
    instrument = std::move(instrumentModel);
    section = &mixerSection;
    section->setSubItemsCount(0);
    section->setFXItemsCount(0);

    bindMainStrip();
    for (const auto* change : {&instrument->micPositions.added, &instrument->micPositions.removed})
        addModelHandler(*change, [this](std::size_t) { micPositionListChanged(); });
    addModelChangeHandler(instrument->micPositionsSorted, &QvMixerInstrumentController::micPositionListChanged, true);
    addModelHandler(instrument->micFXPositions.added, [this](std::size_t) { fxPositionListChanged(); });
    fxPositionListChanged();
    switchOnFirstPositionIfAllAreOff();
}

void QvMixerInstrumentController::bindMainStrip()
{
    auto& strip = section->mainItem;
    strip.loadButton.setVisible(false);
    strip.balanceSlider.setVisible(false);
    strip.outputComboBox.setVisible(false);
    strip.mergeButton.setVisible(strip.unwrapButton.getToggleState());

    bindName(strip, instrument->title);
    bindColour(strip, instrument->color);
    bindVolume(strip, instrument->volume);
    bindSoloAndMute(strip, instrument->solo, instrument->mute, instrument->mutedBySolo);
    bindMeter(strip, [this] { return instrument->getAmplitudeEnvelope(); });
    // Also update the fader at every refresh of the editor. MIDI controller 7 changes the volume on the audio thread,
    // whose notifications can get lost.
    addRefreshListener([this, &strip] { strip.setVolume(VolumeMapping::toPosition(instrument->volume.get())); });

    addComponentChangeListener(strip.unwrapButton, [this] { onUnwrapValueChanged(); });
    addComponentChangeListener(strip.mergeButton, [this] { onMergeValueChanged(); });
}

void QvMixerInstrumentController::switchOnFirstPositionIfAllAreOff()
{
    const auto first = instrument->micPositions.at(0);
    if (first && !instrument->micPositions.find([](const auto& position) { return position.enabled.get(); }))
        first->enabled.set(true);
}

void QvMixerInstrumentController::micPositionListChanged()
{
    const auto positions = instrument->micPositions.snapshot();
    if (setCount(micPositionControllers, positions.size(), *this))
    {
        section->setSubItemsCount(positions.size());
        onUnwrapValueChanged();
    }
    for (std::size_t index = 0; index < positions.size(); ++index)
        micPositionControllers[index]->bind(section->getSubItemAt(index), positions[index], *instrument);
}

void QvMixerInstrumentController::fxPositionListChanged()
{
    const auto buses = instrument->micFXPositions.snapshot();
    if (setCount(fxPositionControllers, buses.size(), *this))
    {
        section->setFXItemsCount(buses.size());
        onUnwrapValueChanged();
    }
    for (std::size_t index = 0; index < buses.size(); ++index)
        fxPositionControllers[index]->bind(section->getFXItemAt(index), buses[index], *instrument);
}

void QvMixerInstrumentController::onAddFXChannelValueChanged()
{
    const auto bus = instrument->addMicFXPosition();
    bus->fxType.set(QvMicFxModel::FXType::convolution);
    bus->convolutionLoadedIRIndex.set(0);
}

void QvMixerInstrumentController::onUnwrapValueChanged()
{
    const bool isUnwrapped = section->mainItem.unwrapButton.getToggleState();
    section->setSubItemsVisible(isUnwrapped);
    section->mainItem.mergeButton.setVisible(isUnwrapped);
    updateVolumeRefresh();
    onMixerUnwrapButtonClicked();
}

void QvMixerInstrumentController::updateVolumeRefresh()
{
    const bool isUnwrapped = section->mainItem.unwrapButton.getToggleState();
    for (const auto& controller : micPositionControllers)
        controller->setVolumeRefreshEnabled(isUnwrapped);
    for (const auto& controller : fxPositionControllers)
        controller->setVolumeRefreshEnabled(isUnwrapped);
}

void QvMixerInstrumentController::onMergeValueChanged()
{
    if (listener == nullptr)
        return;
    section->mainItem.mergeButton.setToggleState(true, juce::dontSendNotification);
    listener->micMergeButtonClicked(*this);
}

} // namespace Sampler
