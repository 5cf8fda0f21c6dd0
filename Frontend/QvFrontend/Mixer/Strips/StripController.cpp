/*
 * Links widgets to model properties in both directions: a component listener writes the user's
 * input to the property, and follow() brings the property's value back to the widget. The
 * callbacks hold references to the strip and the properties, so both must exist until unbind()
 * removes them. The level meter is different, as it is polled at each refresh.
 */
#include "QvFrontend/Mixer/Strips/StripController.h"

#include "QvFrontend/Mixer/Strips/QvMixerItem.h"
#include "QvFrontend/Toolkit/Widgets/Visibility.h"

namespace Sampler
{

StripController::StripController(MasterController& masterController, juce::UndoManager& instanceUndoManager)
    : PropertyController(masterController), Undoable(instanceUndoManager)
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
    follow(name, [&](const std::string& text) { strip.setItemName(text); });
}

void StripController::bindColour(MixerStrip& strip, const Property<int>& paletteIndex)
{
    follow(paletteIndex, [&](int index) { strip.setItemColour(QvLookAndFeel::getPaletteColour(index)); });
}

void StripController::bindVolume(MixerStrip& strip, Property<float>& decibels)
{
    // The slider works with positions and the model with decibels, so each direction needs its own
    // conversion.
    addComponentChangeListener(strip.volumeSlider,
                               [&] { decibels.set(VolumeMapping::toDecibels(strip.volumeSlider.getValue())); });
    follow(decibels, [&](float value) { strip.setVolume(VolumeMapping::toPosition(value)); });
}

void StripController::bindBalance(MixerStrip& strip, Property<float>& balance)
{
    addComponentChangeListener(strip.balanceSlider,
                               [&] { balance.set(static_cast<float>(strip.balanceSlider.getValue())); });
    follow(balance, [&](float value) { strip.balanceSlider.show(value); });
}

void StripController::bindSoloAndMute(QvMixerItem& strip, Property<bool>& solo, Property<bool>& mute,
                                      const Property<bool>& mutedBySolo)
{
    // Creates a handler that switches `other` off when its own property goes on. With mute on,
    // switching solo on sets mute to false; the handler of mute then receives false and does
    // nothing, so the two don't call each other endlessly.
    const auto ending = [](Property<bool>& other)
    {
        return [&other](bool isOn)
        {
            if (isOn)
                other.set(false);
        };
    };
    follow(solo, ending(mute));
    follow(mute, ending(solo));
    bindSwitch(strip.soloButton, solo);
    bindSwitch(strip.muteButton, mute);
    follow(mutedBySolo, [&](bool isMuted) { strip.setMutedBySolo(isMuted); });
}

void StripController::bindChoice(juce::ComboBox& box, const std::vector<std::string>& items, Property<int>& index,
                                 const juce::String& textForNone)
{
    box.clear(juce::dontSendNotification);
    // IDs start at 1 because a ComboBox doesn't accept 0 as an ID. The property holds the position
    // in the list instead, so the item with ID 1 is index 0.
    for (int id = 1; const auto& item : items)
        box.addItem(item, id++);

    addComponentChangeListener(box,
                               [&]
                               {
                                   // The index is -1 while the box shows a text that isn't an
                                   // item. That must not overwrite the property.
                                   if (const int chosen = box.getSelectedItemIndex(); chosen >= 0)
                                       index.set(chosen);
                               });
    follow(index,
           [&, textForNone](int shown)
           {
               if (shown == -1)
                   box.setText(textForNone, juce::dontSendNotification);
               else
                   box.setSelectedItemIndex(shown, juce::dontSendNotification);
           });
}

void StripController::bindOutput(MixerStrip& strip, std::vector<std::string> busNames, Property<int>& index)
{
    // `busNames` is a copy, so the suffix doesn't reach the caller's list.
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
            // The lambda owns its smoother, which keeps its state from one refresh to the next. A
            // hidden strip feeds 0 into it instead of asking for the level; with refreshing
            // disabled, the meter keeps its last value.
            if (volumeRefreshEnabled)
                strip.levelMeter.setValue(smoother.getNext(isVisibleInWindow(strip) ? getEnvelope() : 0));
        });
}

} // namespace Sampler
