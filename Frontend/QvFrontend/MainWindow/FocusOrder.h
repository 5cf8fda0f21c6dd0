// Decides which components of the editor can have the keyboard focus.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Returns true if the component can have the keyboard focus. Buttons and drop-down lists can't: they don't show that
/// they have the focus, so users could press them by accident with the Return key.
bool takesKeys(const juce::Component& component);

/// The Tab key moves the focus only to components for which takesKeys() returns true. If the focused component
/// disappears, its nearest parent that accepts keys gets the focus.
class FocusOrder : public juce::KeyboardFocusTraverser
{
public:
    juce::Component* getDefaultComponent(juce::Component*) override { return nullptr; }
    juce::Component* getNextComponent(juce::Component* current) override;
    juce::Component* getPreviousComponent(juce::Component* current) override;
    std::vector<juce::Component*> getAllComponents(juce::Component* parent) override;
};

} // namespace Sampler
