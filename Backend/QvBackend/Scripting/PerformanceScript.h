// A performance script, cut into the sections that events run. docs/scripting.md describes the format.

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

/// "#ON_INIT" and so on.
const char* getMarker(ScriptSection section);

/// It never changes, so instruments and threads share it. The text is only searched for markers: what is wrong with the
/// code shows when it runs.
class PerformanceScript
{
public:
    explicit PerformanceScript(const juce::String& text);

    /// Ready to run, with the script's functions in front where the section gets them. Empty when there is none.
    const juce::String& getCode(ScriptSection section) const { return sections[static_cast<std::size_t>(section)]; }
    /// The same for a page element's own section. The id's case doesn't matter.
    const juce::String& getElementCode(const juce::String& elementId) const { return elementSections[elementId]; }

private:
    std::array<juce::String, scriptSectionCount> sections;
    juce::StringPairArray elementSections{true};
};

} // namespace Sampler
