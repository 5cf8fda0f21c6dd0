// Which components of the editor can have the keyboard focus.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Buttons and drop-down lists don't: nothing shows which of them has the focus, and Return would press it.
bool takesKeys(const juce::Component& component);

/// Tab skips what takes no keys. When the focused component goes, JUCE would give the focus to the first button beside
/// it; without a default component it goes to the nearest parent that takes keys.
class FocusOrder : public juce::KeyboardFocusTraverser
{
public:
    juce::Component* getDefaultComponent(juce::Component*) override { return nullptr; }
    juce::Component* getNextComponent(juce::Component* current) override;
    juce::Component* getPreviousComponent(juce::Component* current) override;
    std::vector<juce::Component*> getAllComponents(juce::Component* parent) override;
};

} // namespace Sampler
