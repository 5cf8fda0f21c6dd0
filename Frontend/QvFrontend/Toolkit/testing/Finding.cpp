/*
 * Searches a component tree by first turning it into a flat list. The list has parents before
 * children, so findIn() prefers an outer component to the ones inside it. Names and IDs are
 * compared first and texts only as a substitute; if nothing matches, throwNotFound() describes the
 * same list in its message.
 */
#include "QvFrontend/Toolkit/testing/Finding.h"

#include <boost/core/demangle.hpp>

namespace test
{
namespace
{

// Returns an empty string for other types of components, which the functions below treat as having
// no text.
juce::String getText(const juce::Component& component)
{
    if (const auto* button = dynamic_cast<const juce::Button*>(&component))
        return button->getButtonText();
    if (const auto* label = dynamic_cast<const juce::Label*>(&component))
        return label->getText();
    if (const auto* editor = dynamic_cast<const juce::TextEditor*>(&component))
        return editor->getText();
    return {};
}

void collect(juce::Component& component, Components& all)
{
    all.push_back(&component);
    for (auto* child : component.getChildren())
        collect(*child, all);
}

} // namespace

Components flatten(juce::Component& root)
{
    Components all;
    collect(root, all);
    return all;
}

Components keepNamed(const Components& components, const juce::String& name)
{
    // Two lists are needed because a name found late still beats a text found early: if a label
    // with the text "Volume" precedes a slider named "Volume", only the slider is returned.
    Components byName, byText;
    for (auto* component : components)
    {
        if (name.isEmpty() || component->getName() == name || component->getComponentID() == name)
            byName.push_back(component);
        else if (getText(*component) == name)
            byText.push_back(component);
    }
    return byName.empty() ? byText : byName;
}

void throwNotFound(const std::type_info& type, const juce::String& name, const Components& searched)
{
    juce::StringArray names;
    for (const auto* component : searched)
        names.addArray({component->getName(), component->getComponentID(), getText(*component)});
    // Many components lack a name or an ID, and a button's name is often its text too.
    names.removeEmptyStrings();
    names.removeDuplicates(false);
    throw std::runtime_error("No " + boost::core::demangle(type.name()) + " \"" + name.toStdString() +
                             "\" among: " + names.joinIntoString(", ").toStdString());
}

std::vector<std::string> getTextsIn(juce::Component& root)
{
    std::vector<std::string> texts;
    for (const auto* component : flatten(root))
        if (const auto text = getText(*component); text.isNotEmpty() && component->isShowing())
            texts.push_back(text.toStdString());
    return texts;
}

} // namespace test
