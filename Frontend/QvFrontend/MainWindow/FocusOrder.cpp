#include "QvFrontend/MainWindow/FocusOrder.h"

namespace Sampler
{

bool takesKeys(const juce::Component& component)
{
    return component.getWantsKeyboardFocus() && dynamic_cast<const juce::Button*>(&component) == nullptr &&
           dynamic_cast<const juce::ComboBox*>(&component) == nullptr;
}

juce::Component* FocusOrder::getNextComponent(juce::Component* current)
{
    do
        current = KeyboardFocusTraverser::getNextComponent(current);
    while (current != nullptr && !takesKeys(*current));
    return current;
}

juce::Component* FocusOrder::getPreviousComponent(juce::Component* current)
{
    do
        current = KeyboardFocusTraverser::getPreviousComponent(current);
    while (current != nullptr && !takesKeys(*current));
    return current;
}

std::vector<juce::Component*> FocusOrder::getAllComponents(juce::Component* parent)
{
    auto components = KeyboardFocusTraverser::getAllComponents(parent);
    std::erase_if(components, [](const auto* component) { return !takesKeys(*component); });
    return components;
}

} // namespace Sampler
