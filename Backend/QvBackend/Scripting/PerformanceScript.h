// Divides a performance script into its sections. Each section is the code for one kind of event. docs/scripting.md
// describes the format.

#pragma once

#include <juce_core/juce_core.h>

#include <array>

namespace Sampler
{

enum class ScriptSection
{
    init,
    resized,
    paint,
    instrumentLoad,
    instrumentUnload,
    instrumentColorChanged,
    instrumentSwitchModeChanged,
    articulationChanged,
    articulationAddedRemoved,
    note,
    noteOff,
    genericUI
};

inline constexpr std::size_t scriptSectionCount = static_cast<std::size_t>(ScriptSection::genericUI) + 1;

/// Returns the line that starts this section in a script, such as "#ON_INIT".
const char* getMarker(ScriptSection section);

/// A script that is divided into sections. It never changes, so instruments and threads can share it. The code isn't
/// checked here: errors are only found when a section runs.
class PerformanceScript
{
public:
    explicit PerformanceScript(const juce::String& text);

    /// Returns the code of the section, or an empty string if the script doesn't have this section. For most sections,
    /// the code begins with the definitions of the script's functions, so that the section can call them.
    const juce::String& getCode(ScriptSection section) const { return sections[static_cast<std::size_t>(section)]; }
    /// Returns the code for events of a single element on the performance page. The id isn't case-sensitive.
    const juce::String& getElementCode(const juce::String& elementId) const { return elementSections[elementId]; }

private:
    std::array<juce::String, scriptSectionCount> sections;
    juce::StringPairArray elementSections{true};
};

} // namespace Sampler
