#include "QvBackend/Scripting/ScriptRunner.h"

#include "QvBackend/Sampler/Document/testing/Projects.h"
#include "QvBackend/Scripting/ScriptEvent.h"
#include "QvBackend/Scripting/ScriptLock.h"
#include "QvBackend/Scripting/testing/ScriptRig.h"
#include "support/AllocationCounter.h"
#include "support/Meanwhile.h"
#include "support/Wait.h"

#include <gmock/gmock.h>

#include <future>

namespace Sampler
{
namespace
{

using namespace std::chrono_literals;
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

    double count(Instrument& instrument, const juce::String& variable)
    {
        return std::stod(evaluate(instrument, variable));
    }

    static TimeBudget makeBudget(double milliseconds)
    {
        TimeBudget budget;
        budget.take(TimeBudget::full - milliseconds);
        return budget;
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
    EXPECT_EQ(failureOf(*instrument, "++kept;\n} ++kept;"), "Line 2, column 1 : Found '}' when expecting eof");
    EXPECT_EQ(evaluate(*instrument, "kept"), "8");
    EXPECT_EQ(evaluate(*add("b"), "kept"), "undefined");
}

TEST_F(Scripts, RunawayRecursionFailsAndOrdinaryRecursionDoesNot)
{
    const auto instrument = add("a");
    EXPECT_EQ(failureOf(*instrument, "function f() { f(); } f();"), "Too much recursion");

    execute(*instrument, "function sum(n) { return n > 0 ? n + sum(n - 1) : 0; }");
    EXPECT_EQ(evaluate(*instrument, "sum(10)"), "55");
}

TEST_F(Scripts, NoTextEndsOrHangsTheProcess)
{
    const auto times = [](const char* text, int count) { return juce::String::repeatedString(text, count); };
    const juce::String longText = "var s = '0'; for (var i = 0; i < 22; i++) s += s;";
    const char *const none = "", *const recursion = "Too much recursion", *const memory = "Too much memory";
    const char *const tooLong = "Expression too long", *const time = "timed-out";
    const std::pair<juce::String, const char*> cases[] = {
        {"var s = 'eval(s)'; eval(s);", recursion},
        {"exec('function f() { f(); } f();');", recursion},
        {"a.push(a); JSON.stringify(a);", "Too much"},
        {"a.push(a); a.clone();", recursion},
        {"a.push(a); b.push(b); a == b;", recursion},
        {"function f() { o.prototype = this; } f(); trace();", "Too much"},
        {"var x = " + times("(", 100000), recursion},
        {times("if (1)", 200000) + ";", recursion},
        {"var x = 1" + times("+1", 300000), tooLong},
        {"var x = 1" + times("+function(){}", 100000), tooLong},
        {"var x = new o" + times(".o", 300000) + "();", tooLong},
        {"o.prototype = o; o.f();", memory},
        {"a[2000000000] = 1;", memory},
        {"var s = 'x'; while (1) s += s;", memory},
        {longText + "for (i = 0; i < 20000; i++) a.push(s); a.join('');", memory},
        {longText + "o[s] = 1; for (i = 0; i < 20000; i++) a.push(o); JSON.stringify(a);", memory},
        {"function f() { return this; } function g(last) { return f(); } var x; while (1) x = g(x);", memory},
        {"for (var i = 0; i < 60; i++) { a = [a, a]; b = [b, b]; } a == b;", time},
        {"var x = 1; x = " + times("(", 40) + "x" + times(" ? x : x)++", 40), time},
        {longText + "for (i = 0; i < 200000; i++) a.push(s); a.contains(s + '1');", time},
        {longText + "(s + s).indexOf(s + '1'); parseInt('01' + s);", none},
        {"for (var i = 0; i < 300000; i++) a = [a]; a = [];", none},
        {"for (var i = 0; i < 300000; i++) o = {next: o}; o = {};", none},
        {"var x = (-9223372036854775807 - 1) % -1;", none},
        {"'a'.charCodeAt(2000000000); 'a'.charCodeAt(-2000000000); a.indexOf(2, -400000000);", none},
        {"function f() { return {}; } f.clone()().x = 1;", none},
    };
    const auto instrument = add("a");
    for (const auto& [code, expected] : cases)
    {
        SCOPED_TRACE(code.substring(0, 150).toStdString());
        execute(*instrument, "var a = [], b = [], o = {};");
        const auto failure = failureOf(*instrument, code, expected == time ? 0.2 : 300.0);
        EXPECT_TRUE(expected == none ? failure.empty() : failure.find(expected) != std::string::npos) << failure;
        // Values that hold themselves would never be freed.
        execute(*instrument, "a[0] = b[0] = o.prototype = 0;");
    }
}

TEST_F(Scripts, TheLimitsLeaveOrdinaryAnswersAlone)
{
    const auto instrument = add("a");
    execute(*instrument, "var a = [1, 2, 1, 3]; a.remove(1); function twice(x) { return 2 * x; }");
    EXPECT_EQ(evaluate(*instrument, R"([a, a.indexOf(3), twice.clone()(4), 7 % -1, parseInt("017")])"),
              "[[2,3],1,8,0,15]");
    EXPECT_EQ(evaluate(*instrument, R"(["\u00e4bc".indexOf("c"), "a".indexOf("b"), "ab".charCodeAt(1)])"), "[2,-1,98]");
}

TEST_F(Scripts, ASectionThatSetsItselfOffThroughAListenerEndsAsOneError)
{
    const auto instrument = add("a", "#ON_GENERIC_UI Page.press(); #END_ON");
    const juce::DynamicObject::Ptr page = new juce::DynamicObject();
    page->setMethod("press",
                    [&runner = instrument->getScriptRunner()](const auto&)
                    {
                        runner.runElementEvent("button");
                        return juce::var();
                    });
    instrument->getScriptRunner().registerObject("Page", page);
    instrument->getScriptRunner().runElementEvent("button");
    ASSERT_EQ(getReports().size(), 1u);
    EXPECT_EQ(getReports()[0].detail, "Too much recursion");
}

TEST_F(Scripts, TheSectionsThatARunSetsOffDoNotProlongIt)
{
    const auto instrument = add("a", "#ON_NOTE_OFF var seen = true; #END_ON");
    EXPECT_THAT(failureOf(*instrument, "while (true) Model.sendMidi(1, 1, 60, 0);", 0.05), HasSubstr("timed-out"));
}

TEST_F(Scripts, AfterOthersHaveUsedUpTheTimeOfTheirEventASectionGetsAMoment)
{
    const auto instrument = add("a", R"(
        #ON_INIT var most = 0; while (true) ++most; #END_ON
        #ON_PAINT var little = 0; while (true) ++little; #END_ON
        #ON_RESIZED var innocent = 1; #END_ON)");
    auto& runner = instrument->getScriptRunner();
    {
        TimeBudget second = makeBudget(1000);
        const ScriptEvent event(&second);
        EXPECT_FALSE(runner.run(ScriptSection::init));
        EXPECT_FALSE(runner.run(ScriptSection::paint));
        EXPECT_TRUE(runner.run(ScriptSection::resized));
    }
    EXPECT_EQ(evaluate(*instrument, "innocent"), "1");
    EXPECT_LT(count(*instrument, "little"), count(*instrument, "most") / 2);
}

TEST_F(Scripts, ASectionThatOthersHaveCutShortHasItsTimeAgain)
{
    const auto instrument = add("a", R"(
        #ON_INIT while (true) {} #END_ON
        #ON_PAINT for (var i = 0; i < 20; ++i) Page.work(); #END_ON)");
    const juce::DynamicObject::Ptr page = new juce::DynamicObject();
    page->setMethod("work", [](const auto&) { return std::this_thread::sleep_for(10ms), juce::var(); });
    auto& runner = instrument->getScriptRunner();
    runner.registerObject("Page", page);
    for (int attempt = 0; attempt < 2; ++attempt)
    {
        const ScriptEvent event;
        EXPECT_FALSE(runner.run(ScriptSection::init));
        EXPECT_FALSE(runner.run(ScriptSection::paint));
    }
    EXPECT_TRUE(test::waitUntil(ScriptEvent::hasWindowRested));
    EXPECT_TRUE(runner.run(ScriptSection::paint));
    EXPECT_EQ(getReports().size(), 2u);

    instrument->parseScript("#ON_INIT while (true) {} #END_ON");
    TimeBudget little = makeBudget(50);
    const ScriptEvent event(&little);
    EXPECT_FALSE(runner.run(ScriptSection::init));
    EXPECT_EQ(getReports().size(), 3u) << "another script is reported too";
}

TEST_F(Scripts, ASectionIsLeftOutWhenItSetsItselfOffAfterTakingAllTheTime)
{
    const juce::String script = R"(
        #ON_ARTICULATION_CHANGED
            Page.noteRun();
            while (Model.getGlobal("endless")) {}
        #END_ON)";
    const auto instrument = add("a", script);
    auto& runner = instrument->getScriptRunner();
    std::vector<Cause> runs;
    const juce::DynamicObject::Ptr page = new juce::DynamicObject();
    page->setMethod("noteRun", [&](const auto&) { return runs.push_back(currentCause), juce::var(); });
    runner.registerObject("Page", page);

    model.setGlobalVariable("endless", true);
    {
        TimeBudget allTheTime;
        const ScriptEvent event(&allTheTime);
        runner.run(ScriptSection::articulationChanged);
    }
    model.setGlobalVariable("endless", false);
    // Somebody else has changed something: that counts for nothing.
    runner.run(ScriptSection::articulationChanged);
    ASSERT_EQ(runs.size(), 2u);
    EXPECT_NE(runs[0], runs[1]);

    for (const auto cause : {runs[0], outsideCause})
    {
        const ScopedCause following(cause);
        runner.run(ScriptSection::articulationChanged);
    }
    EXPECT_EQ(runs.size(), 2u);
    ASSERT_EQ(getReports().size(), 2u);
    EXPECT_THAT(getReports()[1].text, HasSubstr("#ON_ARTICULATION_CHANGED"));
    EXPECT_THAT(getReports()[1].detail, HasSubstr("left out"));

    instrument->parseScript(script);
    runner.run(ScriptSection::articulationChanged);
    EXPECT_EQ(runs.size(), 3u);
}

TEST_F(Scripts, WhatASectionSwitchesByNotesIsItsOwnDoing)
{
    const auto instrument = add("a");
    std::vector<bool> isScripts;
    const Subscription view(instrument->activationsListeners,
                            [&] { isScripts.push_back(currentCause != outsideCause); });
    const auto switches = instrument->getKeySwitchNotes();
    const auto hear = [&]
    {
        render(1);
        getAsyncHandlerQueue().drain();
        return std::exchange(isScripts, {});
    };

    noteOn(switches.at(1), 1);
    EXPECT_THAT(hear(), testing::AllOf(testing::Not(testing::IsEmpty()), testing::Each(false)));
    // The first key comes twice in the array.
    for (const juce::String code : {"Model.sendMidi(1, 0, first, 100);",
                                    "Model.sendMidiArray([1, 1, 1], [0, 0, 0], [first, second, first], [9, 9, 9]);"})
    {
        const juce::String keys =
            "var first = " + juce::String(switches.at(0)) + ", second = " + juce::String(switches.at(1)) + ";";
        instrument->parseScript("#ON_GENERIC_UI " + keys + code + " #END_ON");
        noteOn(switches.at(1), 1);
        hear();
        instrument->getScriptRunner().runElementEvent("button");
        EXPECT_THAT(hear(), testing::AllOf(testing::Not(testing::IsEmpty()), testing::Each(true))) << code;
    }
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

TEST_F(Scripts, NoteSectionsHoldUpTheAudioOnceUnlessItIsExported)
{
    const auto script = "#ON_NOTE var turns = 0; while (turns < Model.getGlobal('most')) ++turns; #END_ON";
    const auto first = add("a", script), second = add("b", script);
    model.setGlobalVariable("most", 1e12);
    model.getRenderer().setNonRealtime(false);
    noteOn(60, 1);
    noteOn(60, 2);
    EXPECT_TRUE(sounds(render(1)));
    const double all = count(*first, "turns");
    EXPECT_LT(count(*second, "turns"), all / 10);

    EXPECT_TRUE(sounds(play()));
    EXPECT_LT(count(*first, "turns"), all / 10);
    ASSERT_EQ(getReports().size(), 2u);
    EXPECT_THAT(getReports()[0].detail, HasSubstr("timed-out"));

    const double some = std::floor(all / 10);
    model.setGlobalVariable("most", some);
    model.getRenderer().setNonRealtime(true);
    play(60, 2);
    EXPECT_EQ(count(*second, "turns"), some);
}

TEST_F(Scripts, NotesThatSectionsAnswerWithMoreNotesDoNotFloodTheAudio)
{
    const auto instrument = add("a");
    std::vector<bool> isScripts;
    const juce::DynamicObject::Ptr page = new juce::DynamicObject();
    page->setMethod("noteRun",
                    [&](const auto&) { return isScripts.push_back(currentCause != outsideCause), juce::var(); });
    instrument->getScriptRunner().registerObject("Page", page);
    const auto runBlock = [&]
    {
        render(blockFrames);
        return std::exchange(isScripts, {});
    };
    ASSERT_TRUE(waitForPreloads());

    constexpr std::size_t limit = 50;
    for (const juce::String answer :
         {"#ON_NOTE Page.noteRun(); Model.sendMidiArray([1, 1], [0, 0], [60, 62], [9, 9]);",
          "#ON_NOTE_OFF Page.noteRun(); Model.sendMidi(1, 1, 60, 0); Model.sendMidi(1, 1, 62, 0);"})
    {
        SCOPED_TRACE(answer);
        instrument->parseScript(answer);
        model.getRenderer().setNonRealtime(false);
        noteOn(60, 1);
        noteOff(60, 1);
        EXPECT_THAT(runBlock(), testing::ElementsAre(false));
        EXPECT_THAT(runBlock(), testing::ElementsAre(true, true));
        for (int doublings = 2; doublings < 12; ++doublings)
            EXPECT_LE(runBlock().size(), limit);
        model.getRenderer().setNonRealtime(true);
        EXPECT_GT(runBlock().size(), limit);
        instrument->parseScript({});
        runBlock();
    }
}

TEST_F(Scripts, SentNotesThatEndRunTheirSectionsAlsoWhenTheHostEndsEveryKey)
{
    const auto sendChord = [](const std::string& note, int kind)
    {
        return "var key = Model.getNote" + note + "Number(0); for (var i = 0; i < 3; ++i) Model.sendMidi(2, " +
               std::to_string(kind) + ", key + 4 * i, 100); #END_ON ";
    };
    add("a", "#ON_NOTE " + sendChord("On", 0) + "#ON_NOTE_OFF " + sendChord("Off", 1));
    add("b", "#ON_NOTE Model.sendMidi(3, 0, Model.getNoteOnNumber(1), 100); #END_ON "
             "#ON_NOTE_OFF Model.sendMidi(3, 1, Model.getNoteOffNumber(1), 0); #END_ON");
    add("c", "#ON_NOTE Model.setGlobal('held', Model.getGlobal('held') + 1); #END_ON "
             "#ON_NOTE_OFF Model.setGlobal('ended', Model.getGlobal('ended') +"
             "Math.round(Model.getNoteOffNumber(2)) + ' '); #END_ON");
    model.setGlobalVariable("held", 0);
    model.setGlobalVariable("ended", " ");
    ASSERT_TRUE(waitForPreloads());
    model.getRenderer().setNonRealtime(false);
    noteOn(60, 1);
    render(4 * blockFrames);
    EXPECT_EQ(getGlobal("held"), "3");
    send(juce::MidiMessage::allNotesOff(1));
    render(4 * blockFrames);
    for (const auto* key : {" 60 ", " 64 ", " 68 "})
        EXPECT_THAT(model.getGlobalVariable("ended").toString().toStdString(), HasSubstr(key));
}

TEST_F(Scripts, SentNotesKeepTheirSectionsWhereThoseWaitForAnotherThread)
{
    const auto player = add("a", "#ON_NOTE for (var i = 0; i < 8; ++i) Model.sendMidi(2, 0, 60 + i, 100); #END_ON");
    add("b", "#ON_NOTE Model.setGlobal('heard', Model.getGlobal('heard') + 1); #END_ON");
    model.setGlobalVariable("heard", 0);
    std::promise<void> begun;
    const juce::DynamicObject::Ptr page = new juce::DynamicObject();
    page->setMethod("work",
                    [&](const auto&)
                    {
                        begun.set_value();
                        std::this_thread::sleep_for(200ms);
                        return juce::var();
                    });
    player->getScriptRunner().registerObject("Page", page);

    noteOn(60, 1);
    render(1);
    {
        const std::jthread window([&] { execute(*player, "Page.work();"); });
        begun.get_future().wait();
        render(1);
    }
    render(1);
    EXPECT_EQ(getGlobal("heard"), "8");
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

TEST_F(Scripts, EachFailureIsReportedOnceThoughTwoThreadsMeetIt)
{
    const auto instrument = add("a");
    ScriptRunner& runner = instrument->getScriptRunner();
    test::runSideBySide(
        10,
        [&](int round)
        {
            instrument->parseScript("#ON_GENERIC_UI\nmissing" + juce::String(round) + ".call" + juce::String(round) +
                                    "();\n#END_ON");
            runner.runElementEvent("button");
        },
        [&] { runner.runElementEvent("button"); });
    EXPECT_EQ(getReports().size(), 10u);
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
