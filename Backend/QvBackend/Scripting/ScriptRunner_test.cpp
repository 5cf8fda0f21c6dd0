#include "QvBackend/Scripting/ScriptRunner.h"

#include "QvBackend/Sampler/Document/testing/Projects.h"
#include "QvBackend/Scripting/ScriptLock.h"
#include "QvBackend/Scripting/testing/ScriptRig.h"
#include "support/AllocationCounter.h"
#include "support/Wait.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using testing::HasSubstr;

struct Scripts : testing::Test, test::ScriptRig
{
    /// Empty when the code succeeds.
    static std::string failureOf(Instrument& instrument, const juce::String& code, double seconds = 60.0)
    {
        try
        {
            instrument.executeScript(code, juce::RelativeTime(seconds));
            return {};
        }
        catch (const juce::String& failure)
        {
            return failure.toStdString();
        }
    }

    static bool sounds(const test::Outputs& outputs, double frequency = 440.0)
    {
        return test::amplitudeAt(outputs[0], frequency, sampleRate) > 0.05;
    }
};

TEST_F(Scripts, AFailureIsThrownAsItsTextAndUndoesNothing)
{
    const auto instrument = add("a");
    EXPECT_EQ(failureOf(*instrument, ""), "");
    EXPECT_THAT(failureOf(*instrument, "var kept = 7; missing();"), HasSubstr("not a function"));
    EXPECT_THAT(failureOf(*instrument, "var = ;"), HasSubstr("Line 1"));
    EXPECT_THAT(failureOf(*instrument, "while (true) {}", 0.05), HasSubstr("timed-out"));
    EXPECT_EQ(evaluate(*instrument, "kept"), "7");
    EXPECT_EQ(evaluate(*add("b"), "kept"), "undefined");
}

TEST_F(Scripts, RunawayRecursionFailsAndOrdinaryRecursionDoesNot)
{
    const auto instrument = add("a");
    EXPECT_EQ(failureOf(*instrument, "function f() { f(); } f();"), "Too much recursion");
    EXPECT_EQ(failureOf(*instrument, "// it's\nvar g = function (x) /* { */ { return g(x) + 1; }; g(0);"),
              "Too much recursion");

    execute(*instrument, "function sum(n) { return n > 0 ? n + sum(n - 1) : 0; } var functions = {a: 1};");
    EXPECT_EQ(evaluate(*instrument, "sum(10)"), "55");
    EXPECT_EQ(evaluate(*instrument, R"('\'function(){' + "function(){")"), R"("'function(){function(){")");
}

TEST_F(Scripts, TheSectionsThatARunSetsOffDoNotProlongIt)
{
    const auto instrument = add("a", "#ON_NOTE_OFF var seen = true; #END_ON");
    EXPECT_THAT(failureOf(*instrument, "while (true) Model.sendMidi(1, 1, 60, 0);", 0.05), HasSubstr("timed-out"));
}

TEST_F(Scripts, NoteSectionsSeeTheirOwnNoteOnly)
{
    const auto instrument = add("a", R"(
        #ON_NOTE_OFF log(); #END_ON
        #ON_NOTE log(); #END_ON
        #FUNCTION log()
            seen.push([Model.getNoteOnNumber(0), Model.getNoteOnVelocity(0),
                       Model.getNoteOffNumber(0), Model.getNoteOffVelocity(0)]);
        #END_FUNCTION)");
    execute(*instrument, "var seen = [];");
    noteOn(60, 1, 100);
    noteOn(61, 2);
    noteOn(60, 1, 0);
    send(juce::MidiMessage::noteOff(1, 62, juce::uint8{33}));
    render(1);
    execute(*instrument, "log();");
    EXPECT_EQ(evaluate(*instrument, "seen"), "[[60,100,-1,-1],[-1,-1,60,0],[-1,-1,62,33],[-1,-1,-1,-1]]");
}

TEST_F(Scripts, ANoteSectionSwitchesBeforeItsNoteSounds)
{
    add("a", "#ON_NOTE Model.setArticulationActive(0, 1, true); #END_ON");
    const auto outputs = play();
    EXPECT_TRUE(sounds(outputs, 880));
    EXPECT_FALSE(sounds(outputs, 440));
}

TEST_F(Scripts, AnEndlessNoteSectionIsEndedAndItsNoteIsHeard)
{
    add("a", "#ON_NOTE while (true) {} #END_ON");
    EXPECT_TRUE(sounds(play()));
    ASSERT_EQ(getReports().size(), 1u);
    EXPECT_THAT(getReports()[0].detail, HasSubstr("timed-out"));
}

TEST_F(Scripts, AFailingNoteSectionIsReportedOnceAndDisturbsNobody)
{
    add("Flute", "#ON_NOTE missing(); #END_ON");
    const auto omni = addTo(model, "Horn", {{"long", 550}, {"short", 770}});
    omni->omniMode.set(true);
    omni->articulations.at(0)->active.set(true);
    auto& purge = omni->articulations.at(1)->mainOptions.purge;

    purge.set(true);
    send(juce::MidiMessage::midiClock());
    render(1);
    EXPECT_TRUE(purge.get());

    for (int turn = 0; turn < 2; ++turn)
    {
        send(juce::MidiMessage::midiClock());
        const auto outputs = play();
        EXPECT_TRUE(sounds(outputs, 440) && sounds(outputs, 550));
    }
    ASSERT_EQ(getReports().size(), 1u);
    EXPECT_EQ(getReports()[0].text, "The script of \"Flute\" has failed in #ON_NOTE.");
}

TEST_F(Scripts, AnElementEventRunsTheGenericSectionAndThenItsOwn)
{
    const auto instrument = add("a", R"(
        #ON_UI("Knob") log("own"); #END_ON
        #ON_GENERIC_UI log("generic"); missing(); #END_ON
        #FUNCTION log(what)
            seen.push(what + ":" + Model.getUIElementTriggered(0));
        #END_FUNCTION)");
    execute(*instrument, "var seen = [];");
    instrument->getScriptRunner().runElementEvent("knob");
    instrument->getScriptRunner().runElementEvent("Menu");
    EXPECT_EQ(evaluate(*instrument, "seen"), R"(["generic:knob","own:knob","generic:Menu"])");
    EXPECT_EQ(getReports().size(), 1u);
}

TEST_F(Scripts, ANoteOfTheDefaultScriptTakesNoLockAndAllocatesNothing)
{
    const auto instrument = add("a", QvSamplerModel::DEFAULT_PERFORMANCE_SCRIPT);
    play();
    juce::MidiBuffer midi;
    midi.addEvent(juce::MidiMessage::noteOn(1, 60, 1.0f), 0);
    midi.addEvent(juce::MidiMessage::noteOff(1, 60), 1);

    const std::lock_guard held(model.getScriptLock());
    std::jthread(
        [&]
        {
            const ScopedAsyncTriggering audioThread;
            model.getRenderer().processMIDI(midi);
            const test::AllocationCounter counter;
            model.getRenderer().processMIDI(midi);
            EXPECT_EQ(counter.allocations(), 0u);
        })
        .join();
    for (const auto& message : getReports())
        ADD_FAILURE() << message.text << " " << message.detail;
}

TEST(ConcurrentScripts, TwoThreadsRunThemWhileInstrumentsComeAndGo)
{
    test::BusyScripts rig;
    {
        const test::PlayingThread player(rig.model.getRenderer());
        const auto stepUntilBothHadTheirShare = [&]
        {
            rig.step();
            return rig.guestCount >= 30 && player.blockCount >= 100;
        };
        EXPECT_TRUE(test::waitUntil(stepUntilBothHadTheirShare));
    }
    rig.render(1);
    EXPECT_EQ(rig.getGlobal("held"), "0") << "a note-off has overtaken its note-on";
    for (const auto& message : rig.getReports())
        ADD_FAILURE() << message.text << " " << message.detail;
}

TEST(LoadedScripts, TheyFollowTheirInstrumentThroughSavingAndRemapping)
{
    test::Projects projects;
    projects.load(projects.install());
    projects.restore();
    const auto lastNoteAfter = [](test::TestInstance& instance, int key, int channel)
    {
        instance.play(key, channel);
        return static_cast<int>(instance.model.getGlobalVariable(content::testToneLastNoteVariable));
    };
    EXPECT_EQ(lastNoteAfter(projects.original, 61, 1), 61);
    EXPECT_EQ(lastNoteAfter(projects.restored, 62, 1), 62);
    projects.restored.model.remapWithMidiChannels();
    EXPECT_EQ(lastNoteAfter(projects.restored, 63, 2), 63);
}

TEST(LoadedScripts, TheTypeDefaultTakesTheBuiltInScriptWhateverTheText)
{
    test::Projects projects;
    auto tone = content::describeTestTone();
    tone.values["instrument.instrumentPerformanceType"] = "default";
    const auto script = projects.load(projects.install(tone))->getScriptRunner().getScript();
    EXPECT_TRUE(script->getCode(ScriptSection::note).isEmpty());
    EXPECT_TRUE(script->getCode(ScriptSection::init).contains("MonoView"));
}

} // namespace
} // namespace Sampler
