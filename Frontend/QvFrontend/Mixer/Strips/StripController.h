// The base of the four kinds of strip controller: how each sort of widget and its property follow each other.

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

/// Showing a value never writes it back, and no edit is recorded for undo. A derived class keeps the model alive whose
/// properties it binds.
class StripController : public PropertyController, public Undoable
{
public:
    StripController(MasterController& masterController, juce::UndoManager& instanceUndoManager);

    /// Leaves the models, the widgets and the refresh. Every bind begins with it.
    void unbind();
    /// While this is off, the meter keeps its value.
    void setVolumeRefreshEnabled(bool enabled) { volumeRefreshEnabled = enabled; }

protected:
    void bindName(MixerStrip& strip, const Property<std::string>& name);
    void bindColour(MixerStrip& strip, const Property<int>& paletteIndex);
    void bindVolume(MixerStrip& strip, Property<float>& decibels);
    void bindBalance(MixerStrip& strip, Property<float>& balance);
    /// Whichever of solo and mute is set last ends the other.
    void bindSoloAndMute(QvMixerItem& strip, Property<bool>& solo, Property<bool>& mute,
                         const Property<bool>& mutedBySolo);
    /// An index without an item shows as no selection, and -1 as `textForNone`.
    void bindChoice(juce::ComboBox& box, const std::vector<std::string>& items, Property<int>& index,
                    const juce::String& textForNone = {});
    /// The items read "1/2 out" and so on.
    void bindOutput(MixerStrip& strip, std::vector<std::string> busNames, Property<int>& index);
    /// The envelope is asked for at every refresh while the strip is on show.
    void bindMeter(MixerStrip& strip, std::function<double()> getEnvelope, LevelSmoother smoother = LevelSmoother());

private:
    bool volumeRefreshEnabled = true;
};

} // namespace Sampler
