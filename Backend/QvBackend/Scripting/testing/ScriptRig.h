// For tests: a player whose instruments have scripts.

#pragma once

#include "Backend/Model/MessageThread.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvBackend/Scripting/ScriptRunner.h"
#include "QvBackend/testing/TestInstance.h"
#include "QvBackend/testing/ToneInstruments.h"

#include <thread>

namespace test
{

/// `ToneInstruments` has to be the first base class, because it owns the files of the instruments and has to outlive
/// the player.
struct ScriptRig : ToneInstruments, TestInstance
{
    using Instrument = Sampler::QvInstrumentModel;

    /// Shows the reports that are still in the queue. Otherwise, they would appear in the next test.
    ~ScriptRig() { Sampler::runQueuedMessageThreadWork(); }

    /// Adds an instrument on the next free channel. It has the articulations "sus" (440 Hz, active) and "stac" (880
    /// Hz), and the preset "pm".
    std::shared_ptr<Instrument> add(const std::string& id, const juce::String& script = {})
    {
        const auto instrument = addTo(model, id, {{"sus", 440}, {"stac", 880}}, {{"pm", 660}});
        instrument->articulations.at(0)->active.set(true);
        instrument->parseScript(script);
        return instrument;
    }

    static void execute(Instrument& instrument, const juce::String& code)
    {
        instrument.executeScript(code, juce::RelativeTime::minutes(1));
    }

    /// Returns the value as JSON without spaces.
    std::string evaluate(Instrument& instrument, const juce::String& expression)
    {
        execute(instrument, "Model.setGlobal('result', " + expression + ");");
        return getGlobal("result");
    }

    std::string getGlobal(const juce::String& name) const
    {
        return juce::JSON::toString(model.getGlobalVariable(name), true).removeCharacters(" ").toStdString();
    }

    std::vector<Sampler::ConsoleMessage> getReports() const
    {
        Sampler::runQueuedMessageThreadWork();
        return reports.messages();
    }
};

/// Renders audio blocks until it is destroyed. In each block, it plays a note on each of the first two channels.
class PlayingThread
{
public:
    explicit PlayingThread(Sampler::QvRendererModel& renderer)
        : thread([this, &renderer](std::stop_token stop) { play(renderer, stop); })
    {
    }

    std::atomic<int> blockCount{0};
    std::atomic<double> longestBlockMilliseconds{0.0};

private:
    void play(Sampler::QvRendererModel& renderer, std::stop_token stop)
    {
        juce::AudioBuffer<float> audio(Sampler::outputChannelCount, TestInstance::blockFrames);
        for (juce::MidiBuffer midi; !stop.stop_requested(); ++blockCount)
        {
            for (const int channel : {1, 2})
            {
                midi.addEvent(juce::MidiMessage::noteOn(channel, 60, 1.0f), 0);
                midi.addEvent(juce::MidiMessage::noteOff(channel, 60), 100);
            }
            const double start = juce::Time::getMillisecondCounterHiRes();
            renderer.processBlock({audio.getArrayOfWritePointers(), audio.getNumChannels(), audio.getNumSamples()},
                                  midi, {});
            const double duration = juce::Time::getMillisecondCounterHiRes() - start;
            longestBlockMilliseconds = std::max(longestBlockMilliseconds.load(), duration);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    }

    std::jthread thread;
};

/// For tests with two threads that run scripts at the same time. The scripts share an array, change articulations and
/// send MIDI, while instruments are added and removed.
struct BusyScripts : ScriptRig
{
    static constexpr auto script = R"(
        #FUNCTION visitAll()
            var shared = Model.getGlobal("shared");
            shared.push(shared.length);
            shared.splice(0, shared.length - 8);
            for (var i = 0; i < Model.getInstrumentCount(); ++i)
                Model.getChildTitle(i, Model.getCurrentSelectedChildrenIDXs(i)[0]);
            Model.getGlobal("guest").processChordDetectionNote(60, 1, false);
        #END_FUNCTION
        #ON_NOTE
            visitAll();
            var owner = Model.getOwnerInstrumentIdx();
            if (Model.getNoteOnNumber(owner) == 62) Model.setGlobal("held", Model.getGlobal("held") + 1);
            else Model.setChildActive(owner, Math.randInt(0, 3), true);
        #END_ON
        #ON_NOTE_OFF
            if (Model.getNoteOffNumber(Model.getOwnerInstrumentIdx()) == 62)
                Model.setGlobal("held", Math.max(0, Model.getGlobal("held") - 1));
        #END_ON
        #ON_GENERIC_UI
            Model.sendMidi(1, 0, 62, 100);
            visitAll();
            Model.setInstrumentSwitchMode(0, !Model.getInstrumentSwitchMode(0));
            Model.sendMidi(1, 1, 62, 0);
        #END_ON)";

    BusyScripts()
    {
        execute(*resident,
                "Model.setGlobal('shared', []); Model.setGlobal('guest', Model); Model.setGlobal('held', 0);");
    }

    /// Call this regularly on the message thread. Runs a script, and adds or removes an instrument.
    void step()
    {
        resident->getScriptRunner().runElementEvent("button");
        if (model.instruments.size() > 1)
            model.removeInstrument(model.instruments.at(1));
        else
            execute(*add("guest" + std::to_string(++guestCount), script), "Model.setGlobal('guest', Model);");
        Sampler::runQueuedMessageThreadWork();
    }

    const std::shared_ptr<Instrument> resident = add("resident", script);
    int guestCount = 0;
};

} // namespace test
