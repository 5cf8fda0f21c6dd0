// The strip of an instrument, of a microphone position or of a remote.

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
    /// Sets `loadButton` and its text without notification, and dims a strip that is off.
    void setLoaded(bool loaded);
    /// While this is on, a press on the name plate works `loadButton`.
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
