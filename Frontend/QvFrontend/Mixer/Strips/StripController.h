// The base class of the controllers of mixer strips. Connects the widgets of a strip to the properties of a model.

#pragma once

#include "Backend/Model/Property.h"
#include "Backend/Model/Undoable.h"
#include "Frontend/PropertyController.h"
#include "QvFrontend/Mixer/Strips/StripScales.h"
#include "QvFrontend/Toolkit/Values/LevelSmoother.h"

namespace Sampler
{

class MixerStrip;
class QvMixerItem;

/// A derived class must keep its model alive as long as the properties are bound.
class StripController : public PropertyController, public Undoable
{
public:
    StripController(MasterController& masterController, juce::UndoManager& instanceUndoManager);

    /// Disconnects the strip from the model, and stops updating the level meter. Call this at the beginning of each
    /// bind().
    void unbind();
    /// If `enabled` is false, the level meter isn't updated.
    void setVolumeRefreshEnabled(bool enabled) { volumeRefreshEnabled = enabled; }

protected:
    void bindName(MixerStrip& strip, const Property<std::string>& name);
    void bindColour(MixerStrip& strip, const Property<int>& paletteIndex);
    void bindVolume(MixerStrip& strip, Property<float>& decibels);
    void bindBalance(MixerStrip& strip, Property<float>& balance);
    /// Solo and mute are never on at the same time. If the user switches one of them on, the other one is switched off.
    void bindSoloAndMute(QvMixerItem& strip, Property<bool>& solo, Property<bool>& mute,
                         const Property<bool>& mutedBySolo);
    /// Fills the box with `items`, and connects the selected item to `index`. If `index` is -1, the box shows
    /// `textForNone`. If `index` is too large, the box is empty.
    void bindChoice(juce::ComboBox& box, const std::vector<std::string>& items, Property<int>& index,
                    const juce::String& textForNone = {});
    /// Adds " out" to each name, so that the box shows "1/2 out", for example.
    void bindOutput(MixerStrip& strip, std::vector<std::string> busNames, Property<int>& index);
    /// Updates the strip's level meter at every refresh of the editor. Calls `getEnvelope` for the current level, but
    /// only while the strip is visible.
    void bindMeter(MixerStrip& strip, std::function<double()> getEnvelope, LevelSmoother smoother = LevelSmoother());

private:
    bool volumeRefreshEnabled = true;
};

} // namespace Sampler
