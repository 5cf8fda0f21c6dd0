// Keeps what is typed into a text field or a combo box from the host, where a blank would start the playback.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class InhibitBubblingKeyListener : public juce::KeyListener
{
public:
    /// Tab passes, because it moves the focus only when nobody takes it.
    bool keyPressed(const juce::KeyPress& key, juce::Component*) override;
    bool keyStateChanged(bool isKeyDown, juce::Component*) override;
};

} // namespace Sampler
