// For tests: finds components by their type and name.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace test
{

using Components = std::vector<juce::Component*>;

/// Returns `root` and all components inside it, even hidden ones. Each component comes before its children.
Components flatten(juce::Component& root);

/// Returns the components with this name or ID. If there are none, returns the buttons, labels and text editors with
/// this text. An empty name matches all components.
Components keepNamed(const Components& components, const juce::String& name);

template <typename Type>
std::vector<Type*> keepMatching(Components components, const juce::String& name)
{
    std::erase_if(components, [](auto* component) { return dynamic_cast<Type*>(component) == nullptr; });
    std::vector<Type*> found;
    for (auto* component : keepNamed(components, name))
        found.push_back(dynamic_cast<Type*>(component));
    return found;
}

/// Throws an exception that fails the test. Its message lists the names of all components in `searched`.
[[noreturn]] void throwNotFound(const std::type_info& type, const juce::String& name, const Components& searched);

/// Returns all components of this type in `root`, even hidden ones. If `name` isn't empty, returns only those that
/// keepNamed() finds.
template <typename Type = juce::Component>
std::vector<Type*> findAllIn(juce::Component& root, const juce::String& name = {})
{
    return keepMatching<Type>(flatten(root), name);
}

/// Returns the first result of findAllIn(). Throws if there is none.
template <typename Type = juce::Component>
Type& findIn(juce::Component& root, const juce::String& name = {})
{
    const auto found = findAllIn<Type>(root, name);
    if (found.empty())
        throwNotFound(typeid(Type), name, flatten(root));
    return *found.front();
}

/// Returns the texts of all visible labels, buttons and text editors. The title and the message of an alert are one
/// text: "title. message"
std::vector<std::string> getTextsIn(juce::Component& root);

} // namespace test
