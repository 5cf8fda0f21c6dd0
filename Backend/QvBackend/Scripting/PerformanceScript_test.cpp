#include "QvBackend/Scripting/PerformanceScript.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

using enum ScriptSection;

TEST(PerformanceScript, ASectionIsTheTextBetweenItsFirstMarkerAndTheEndMarker)
{
    const struct
    {
        const char* text;
        ScriptSection section;
        const char* code;
    } cases[] = {
        {"", note, ""},
        {"a #ON_NOTE\nb\n#END_ON c", note, "\nb\n"},
        {"#ON_NOTE a#END_ON#ON_NOTE b#END_ON", note, " a"},
        {"#ON_NOTE_OFF a#END_ON#ON_NOTE b#END_ON", note, " b"},
        {"#ON_NOTE_OFF a#END_ON#ON_NOTE b#END_ON", noteOff, " a"},
        {"#ON_NOTE_OFF a#END_ON#ON_NOTES b#END_ON", note, ""},
        {"#ON_INIT a #ON_PAINT b", init, " a #ON_PAINT b"},
        {"#ON_INSTUMENT_SWITCH_MODE_CHANGED a#END_ON", instrumentSwitchModeChanged, " a"},
        {"#ON_INSTRUMENT_SWITCH_MODE_CHANGED a#END_ON", instrumentSwitchModeChanged, ""},
        {"#ON_PAINT 'Bl\xc3\xa4ser'#END_ON", paint, " 'Bl\xc3\xa4ser'"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(PerformanceScript(juce::String::fromUTF8(each.text)).getCode(each.section).toStdString(), each.code)
            << each.text;
}

TEST(PerformanceScript, FunctionsArePrependedToAllSectionsExceptInitResizedAndPaint)
{
    const PerformanceScript script("#FUNCTION f(x)\na\n#END_FUNCTION #ON_NOTE n#END_ON #ON_INIT i#END_ON "
                                   "#ON_RESIZED r#END_ON #ON_PAINT p#END_ON #ON_UI(\"e\") u#END_ON "
                                   "#FUNCTION g()\nb\n#END_FUNCTION");
    const juce::String functions = "function f(x) {\na\n}\nfunction g() {\nb\n}\n";
    EXPECT_EQ(script.getCode(note), functions + " n");
    EXPECT_EQ(script.getElementCode("e"), functions + " u");
    EXPECT_EQ(script.getCode(init) + script.getCode(resized) + script.getCode(paint), " i r p");
    EXPECT_EQ(script.getCode(noteOff), "");
}

TEST(PerformanceScript, AFunctionWithoutAnEndMarkerGetsNoClosingBrace)
{
    EXPECT_EQ(PerformanceScript("#ON_NOTE n#END_ON #FUNCTION f()\na").getCode(note), "function f() {\na\n n");
}

TEST(PerformanceScript, ElementNamesAreCaseInsensitiveAndTheLastSectionWins)
{
    const PerformanceScript script(R"(#ON_UI("Knob")a#END_ON #ON_UI("Menu")f("x")#END_ON #ON_UI("KNOB")c#END_ON)");
    EXPECT_EQ(script.getElementCode("knob"), "c");
    EXPECT_EQ(script.getElementCode("Menu"), "f(\"x\")");
    EXPECT_EQ(script.getElementCode("x"), "");
}

} // namespace
} // namespace Sampler
