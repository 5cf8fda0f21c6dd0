// For tests: finding components by type and name.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace test
{

using Components = std::vector<juce::Component*>;

/// The component and all below it, hidden ones too, each before its children.
Components flatten(juce::Component& root);

/// Those with that name or ID; if there are none, the buttons and labels with that text. An empty name keeps all.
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

/// Ends the test, and lists the names that there are.
[[noreturn]] void throwNotFound(const std::type_info& type, const juce::String& name, const Components& searched);

/// Hidden components too.
template <typename Type = juce::Component>
std::vector<Type*> findAllIn(juce::Component& root, const juce::String& name = {})
{
    return keepMatching<Type>(flatten(root), name);
}

/// The first of findAllIn(). Throws if there is none.
template <typename Type = juce::Component>
Type& findIn(juce::Component& root, const juce::String& name = {})
{
    const auto found = findAllIn<Type>(root, name);
    if (found.empty())
        throwNotFound(typeid(Type), name, flatten(root));
    return *found.front();
}

/// What the showing labels, buttons and text editors say. An alert's label reads "title. message".
std::vector<std::string> getTextsIn(juce::Component& root);

} // namespace test
