#include "QvFrontend/Mixer/Strips/StripController.h"

#include "QvFrontend/Mixer/Strips/QvMixerItem.h"
#include "QvFrontend/Toolkit/Widgets/Visibility.h"

namespace Sampler
{

StripController::StripController(MasterController& masterController, juce::UndoManager& instanceUndoManager)
    : Controller(masterController), Undoable(instanceUndoManager)
{
}

void StripController::unbind()
{
    removeModelListeners();
    removeRefreshListeners();
    removeComponentListeners();
}

void StripController::bindName(MixerStrip& strip, const Property<std::string>& name)
{
    follow(name, [&] { strip.setItemName(name.get()); });
}

void StripController::bindColour(MixerStrip& strip, const Property<int>& paletteIndex)
{
    follow(paletteIndex, [&] { strip.setItemColour(QvLookAndFeel::getPaletteColour(paletteIndex.get())); });
}

void StripController::bindVolume(MixerStrip& strip, Property<float>& decibels)
{
    addComponentChangeListener(strip.volumeSlider,
                               [&] { decibels.set(VolumeMapping::toDecibels(strip.volumeSlider.getValue())); });
    follow(decibels, [&] { strip.setVolume(VolumeMapping::toPosition(decibels.get())); });
}

void StripController::bindBalance(MixerStrip& strip, Property<float>& balance)
{
    addComponentChangeListener(strip.balanceSlider,
                               [&] { balance.set(static_cast<float>(strip.balanceSlider.getValue())); });
    follow(balance, [&] { strip.balanceSlider.show(balance.get()); });
}

void StripController::bindSwitch(juce::Button& button, Property<bool>& isOn)
{
    addComponentChangeListener(button, [&] { isOn.set(button.getToggleState()); });
    follow(isOn, [&] { button.setToggleState(isOn.get(), juce::dontSendNotification); });
}

void StripController::bindSoloAndMute(QvMixerItem& strip, Property<bool>& solo, Property<bool>& mute,
                                      const Property<bool>& mutedBySolo)
{
    const auto endOther = [](const Property<bool>& changed, Property<bool>& other)
    {
        if (changed.get())
            other.set(false);
    };
    follow(solo, [&, endOther] { endOther(solo, mute); });
    follow(mute, [&, endOther] { endOther(mute, solo); });
    bindSwitch(strip.soloButton, solo);
    bindSwitch(strip.muteButton, mute);
    follow(mutedBySolo, [&] { strip.setMutedBySolo(mutedBySolo.get()); });
}

void StripController::bindChoice(juce::ComboBox& box, const std::vector<std::string>& items, Property<int>& index,
                                 const juce::String& textForNone)
{
    box.clear(juce::dontSendNotification);
    for (int id = 1; const auto& item : items)
        box.addItem(item, id++);

    addComponentChangeListener(box,
                               [&]
                               {
                                   if (const int chosen = box.getSelectedItemIndex(); chosen >= 0)
                                       index.set(chosen);
                               });
    follow(index,
           [&, textForNone]
           {
               if (index.equals(-1))
                   box.setText(textForNone, juce::dontSendNotification);
               else
                   box.setSelectedItemIndex(index.get(), juce::dontSendNotification);
           });
}

void StripController::bindOutput(MixerStrip& strip, std::vector<std::string> busNames, Property<int>& index)
{
    for (auto& name : busNames)
        name += " out";
    bindChoice(strip.outputComboBox, busNames, index);
}

void StripController::bindMeter(MixerStrip& strip, std::function<double()> getEnvelope, LevelSmoother smoother)
{
    strip.levelMeter.setValue(LevelSmoother::meterBottom);
    addRefreshListener(
        [this, &strip, getEnvelope = std::move(getEnvelope), smoother]() mutable
        {
            if (volumeRefreshEnabled)
                strip.levelMeter.setValue(smoother.getNext(isVisibleInWindow(strip) ? getEnvelope() : 0));
        });
}

} // namespace Sampler
