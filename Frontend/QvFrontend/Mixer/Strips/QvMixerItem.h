// The mixer strip of an instrument, of a microphone position, or of all microphone positions with the same name.

#pragma once

#include "QvFrontend/Mixer/Strips/MixerStrip.h"

namespace Sampler
{

class QvMixerItem : public MixerStrip
{
public:
    explicit QvMixerItem(const juce::String& name = {}, juce::Colour colour = juce::Colours::black);

    void setMutedBySolo(bool muted)
    {
        muteButton.setColour(juce::TextButton::textColourOffId, getSwitchTextColour(muted));
    }
    /// Updates `loadButton` without notifying its listeners. Dims the strip's colour if `loaded` is false.
    void setLoaded(bool loaded);
    /// If `on` is true, a click on the name plate toggles `loadButton`.
    void setItemRemoteControlsOnOff(bool on);

    void resized() override;
    void paintOverChildren(juce::Graphics&) override;
    void mouseDown(const juce::MouseEvent&) override;

    juce::TextButton loadButton{"OFF"}, mergeButton{"Merge"}, muteButton{"M"};

private:
    void buildMergeIcon();

    juce::Path mergeIconLines, mergeIconHead;
};

} // namespace Sampler
