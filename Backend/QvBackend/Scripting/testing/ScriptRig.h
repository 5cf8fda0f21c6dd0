// For tests: an instance whose instruments carry scripts.

#pragma once

#include "Backend/Model/MessageThread.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvBackend/Scripting/ScriptRunner.h"
#include "QvBackend/testing/TestInstance.h"
#include "QvBackend/testing/ToneInstruments.h"

#include <thread>

namespace test
{

/// The instruments' files come first, so that they outlive what plays them.
struct ScriptRig : ToneInstruments, TestInstance
{
    using Instrument = Sampler::QvInstrumentModel;

    /// Reports that still wait would show up in the next test.
    ~ScriptRig() { Sampler::runQueuedMessageThreadWork(); }

    /// On the next free channel, with "sus" at 440 Hz, which is active, "stac" at 880 Hz and the preset "pm".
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

    /// The value as JSON without blanks; void is "null".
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

/// Renders blocks, each with one note on the first two channels, until it is destroyed.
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

/// Scripts on two threads, which share an array and switch and send MIDI, among instruments that come and go.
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

    /// The message thread's turn.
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
