/*
 * Ties one effect bus to one strip. bind() drops the earlier connections, stores the strip, the
 * bus and the instrument, and then connects the widgets; the callbacks read these members when
 * they run, so they must be set first. The effect type travels from the box to the model, and the
 * model's change handler then shows the matching knobs and installs the convolution panel if it is
 * missing.
 */
#include "QvFrontend/Mixer/Strips/QvMixerFXPositionController.h"

#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvFrontend/Mixer/Strips/QvMixerFXItem.h"

namespace Sampler
{
namespace
{

using FXType = QvMicFxModel::FXType;

/// The number of knobs for each FXType.
constexpr std::array knobCounts{0, 3, 3, 3, 2, 2};

} // namespace

void QvMixerFXPositionController::bind(QvMixerFXItem& strip, std::shared_ptr<QvMicFxModel> bus,
                                       const QvInstrumentModel& instrument)
{
    if (item == &strip && micFxModel == bus)
        return;
    // Must come before the members change. The assignment below may release the last reference to
    // the old bus, whose properties still have listeners until now.
    unbind();
    item = &strip;
    micFxModel = std::move(bus);
    instrumentModel = &instrument;

    strip.unwrapButton.setVisible(false);
    // Removes the panel of the previous bus. onTypeChanged() installs a panel only if there is
    // none, so a leftover one would never be connected to the new bus.
    strip.setParameterPanel(nullptr);

    bindType();
    bindColour(strip, instrument.color);
    bindVolume(strip, micFxModel->volume);
    bindBalance(strip, micFxModel->balance);
    bindSwitch(strip.soloButton, micFxModel->solo);
    bindSwitch(strip.bypassButton, micFxModel->bypassed);
    bindOutput(strip, micFxModel->getOutputBusNames(), micFxModel->output);
    bindMeter(
        strip, [this] { return micFxModel->getAmplitudeEnvelope(); }, LevelSmoother(3, -100));
    follow(micFxModel->bypassedBySolo, [this](bool isBypassed) { item->setBypassedBySolo(isBypassed); });

    addModelHandler(instrument.micFXPositions.added, [this](std::size_t) { fillSendList(); });
    fillSendList();
}

/// Fills the box that shows the type of the effect. The ID of an item is its FXType. So far, there is only an item for
/// the convolution.
void QvMixerFXPositionController::bindType()
{
    auto& box = item->fxTypeComboBox;
    box.clear(juce::dontSendNotification);
    box.addItem("IR", static_cast<int>(FXType::convolution));
    box.setEnabled(false);
    addComponentChangeListener(box, [this] { onTypeValueChanged(); });
    addModelChangeHandler(micFxModel->fxType, &QvMixerFXPositionController::onTypeChanged, true);
}

void QvMixerFXPositionController::onTypeValueChanged()
{
    // A ComboBox reports ID 0 if nothing is selected. Skipping it keeps the type in the model.
    if (const int id = item->fxTypeComboBox.getSelectedId(); id != 0)
        micFxModel->fxType.set(static_cast<FXType>(id));
}

void QvMixerFXPositionController::onTypeChanged()
{
    const auto type = micFxModel->fxType.get();
    const auto number = static_cast<std::size_t>(type);
    // A negative type turns into a huge number in the conversion, so this one comparison rejects
    // values on both sides of the table. The strip then stays as it is.
    if (number >= knobCounts.size())
        return;

    // The first knobs are shown and the rest hidden. For type 4 the count is 2, so knobs 0 and 1
    // are visible and knob 2 isn't.
    for (int index = 0; auto& knob : item->genericKnobs)
        knob.setVisible(index++ < knobCounts[number]);
    item->fxTypeComboBox.setSelectedId(static_cast<int>(type), juce::dontSendNotification);
    if (type == FXType::convolution && item->getParameterPanel() == nullptr)
        installConvolutionPanel();
}

void QvMixerFXPositionController::installConvolutionPanel()
{
    auto panel = std::make_unique<QvMixerFXItem::QvMixerFXConvolutionComponent>();
    // The reference stays valid after the move below, because only the ownership passes to the
    // strip while the panel stays where it is.
    auto& responses = panel->impulseResponseComboBox;
    item->setParameterPanel(std::move(panel));
    bindChoice(responses, {"Rulo AB", "Rulo TREE", "Rulo SRND"}, micFxModel->convolutionLoadedIRIndex);
}

void QvMixerFXPositionController::fillSendList()
{
    auto& box = item->sendOutputComboBox;
    // Clearing the box loses the selection, so its ID is kept and selected again at the end.
    const int selectedId = box.getSelectedId();
    box.clear(juce::dontSendNotification);
    for (int index = 0; const auto& bus : instrumentModel->micFXPositions.snapshot())
    {
        // IDs start at 1, because a ComboBox reserves 0 for "nothing selected": the first bus is
        // "FX 0" with ID 1. The increment in the next line yields the same ID, and disables the
        // entry of the strip's own bus.
        box.addItem("FX " + juce::String(index), index + 1);
        box.setItemEnabled(++index, bus != micFxModel);
    }
    box.setSelectedId(selectedId, juce::dontSendNotification);
}

} // namespace Sampler
