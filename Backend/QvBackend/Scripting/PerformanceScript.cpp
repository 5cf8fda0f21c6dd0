#include "QvBackend/Scripting/PerformanceScript.h"

#include <string_view>

namespace Sampler
{
namespace
{

struct SectionFormat
{
    const char* marker;
    bool getsFunctions = true;
};

/// In the order of `ScriptSection`. The spelling mistake in "INSTUMENT" has to stay, because existing instruments use
/// it.
constexpr std::array<SectionFormat, scriptSectionCount> formats{{{"#ON_INIT", false},
                                                                 {"#ON_RESIZED", false},
                                                                 {"#ON_PAINT", false},
                                                                 {"#ON_INSTRUMENT_LOAD"},
                                                                 {"#ON_INSTRUMENT_UNLOAD"},
                                                                 {"#ON_INSTRUMENT_COLOR_CHANGED"},
                                                                 {"#ON_INSTUMENT_SWITCH_MODE_CHANGED"},
                                                                 {"#ON_ARTICULATION_CHANGED"},
                                                                 {"#ON_ARTICULATION_ADDED_REMOVED"},
                                                                 {"#ON_NOTE"},
                                                                 {"#ON_NOTE_OFF"},
                                                                 {"#ON_GENERIC_UI"}}};

constexpr std::string_view elementMarker = "#ON_UI";
constexpr std::string_view sectionEnd = "#END_ON";
constexpr std::string_view functionMarker = "#FUNCTION";
constexpr std::string_view functionEnd = "#END_FUNCTION";
constexpr auto nowhere = std::string_view::npos;

/// Returns the whole text if it doesn't contain `end`.
std::string_view before(std::string_view text, std::string_view end)
{
    return text.substr(0, text.find(end));
}

/// Returns an empty string if the text doesn't contain `start`.
std::string_view after(std::string_view text, std::string_view start)
{
    const auto position = text.find(start);
    return position == nowhere ? std::string_view() : text.substr(position + start.size());
}

/// Like after(), but skips longer markers that begin in the same way. For example, "#ON_NOTE" doesn't match
/// "#ON_NOTE_OFF".
std::string_view afterMarker(std::string_view text, std::string_view marker)
{
    do
        text = after(text, marker);
    while (!text.empty() && (text.front() == '_' || juce::CharacterFunctions::isLetter(text.front())));
    return text;
}

std::string convertFunctions(std::string_view text)
{
    std::string functions;
    for (text = afterMarker(text, functionMarker); !text.empty(); text = afterMarker(text, functionMarker))
    {
        const auto body = after(text, "\n");
        functions.append("function").append(before(text, "\n")).append(" {\n").append(before(body, functionEnd));
        functions.append(body.find(functionEnd) == nowhere ? "\n" : "}\n");
        text = after(text, functionEnd);
    }
    return functions;
}

juce::String toString(std::string_view text)
{
    return std::string(text);
}

/// Puts the functions in front of the code, because the JavaScript engine only knows a function after it has executed
/// its definition.
juce::String makeRunnable(std::string_view functions, std::string_view code)
{
    return code.empty() ? juce::String() : toString(functions) + toString(code);
}

} // namespace

const char* getMarker(ScriptSection section)
{
    return formats[static_cast<std::size_t>(section)].marker;
}

PerformanceScript::PerformanceScript(const juce::String& text)
{
    const std::string_view all = text.toRawUTF8();
    const auto functions = convertFunctions(all);

    for (std::size_t index = 0; index < formats.size(); ++index)
        sections[index] = makeRunnable(formats[index].getsFunctions ? functions : "",
                                       before(afterMarker(all, formats[index].marker), sectionEnd));

    for (auto rest = afterMarker(all, elementMarker); !rest.empty();
         rest = afterMarker(after(rest, sectionEnd), elementMarker))
        elementSections.set(toString(before(after(rest, "\""), "\"")),
                            makeRunnable(functions, before(after(rest, "\")"), sectionEnd)));
}

} // namespace Sampler
