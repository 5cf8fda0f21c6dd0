// Prevents keys from reaching the host while the user types into a text field or a combo box. Otherwise, the space bar
// would start the playback.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class InhibitBubblingKeyListener : public juce::KeyListener
{
public:
    /// Doesn't handle the Tab key, so that JUCE can move the focus with it.
    bool keyPressed(const juce::KeyPress& key, juce::Component*) override;
    bool keyStateChanged(bool isKeyDown, juce::Component*) override;
};

} // namespace Sampler
