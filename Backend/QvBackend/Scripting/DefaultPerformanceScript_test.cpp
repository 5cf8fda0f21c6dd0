#include "QvBackend/Scripting/DefaultPerformanceScript.h"

#include "QvBackend/Scripting/testing/ScriptRig.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using testing::IsSupersetOf;

/// Tests use this object instead of the real performance page. It accepts all function calls and records them as text,
/// such as "name argument argument".
struct RecordingPage : juce::DynamicObject
{
    bool hasMethod(const juce::Identifier&) const override { return true; }

    juce::var invokeMethod(juce::Identifier name, const juce::var::NativeFunctionArgs& call) override
    {
        auto text = name.toString();
        for (int index = 0; index < call.numArguments; ++index)
            text += " " + call.arguments[index].toString();
        calls.push_back(text.toStdString());
        return answers[name];
    }

    juce::NamedValueSet answers{{"getPageBounds", juce::Array<juce::var>{748, 621}},
                                {"getElementBounds", juce::Array<juce::var>{650}},
                                {"getElementVisible", true},
                                {"getArticulationSelectorSelectedIdx", 1}};
    std::vector<std::string> calls;
};

struct DefaultScript : testing::Test, test::ScriptRig
{
    DefaultScript() { runner.registerObject("PerformancePage", page.get()); }

    const juce::ReferenceCountedObjectPtr<RecordingPage> page = new RecordingPage();
    const std::shared_ptr<Instrument> instrument = add("a", defaultPerformanceScript);
    ScriptRunner& runner = instrument->getScriptRunner();
};

TEST_F(DefaultScript, EverySectionRunsAndThePageShowsTheChildren)
{
    for (std::size_t section = 0; section < scriptSectionCount; ++section)
        runner.run(static_cast<ScriptSection>(section));
    EXPECT_TRUE(getReports().empty());
    EXPECT_THAT(page->calls, IsSupersetOf({"addArticulationSelectorArticulation MonoView sus C0 0",
                                           "addArticulationSelectorArticulation MonoView pm D0 2",
                                           "setArticulationSelectorSelectedIdx MonoView 0",
                                           "setElementVisible MonoView 1", "setElementVisible PolyView 0"}));
}

TEST_F(DefaultScript, PageElementsSelectTheArticulationAndTheSwitchMode)
{
    runner.runElementEvent("MonoView");
    EXPECT_TRUE(instrument->articulations.at(1)->active.get());
    runner.runElementEvent("SwitchModePoly");
    EXPECT_EQ(instrument->switchMode.get(), QvArticulationSwitchMode::POLY);
    runner.runElementEvent("SwitchModeMono");
    EXPECT_EQ(instrument->switchMode.get(), QvArticulationSwitchMode::MONO);
    EXPECT_TRUE(getReports().empty());
}

} // namespace
} // namespace Sampler
