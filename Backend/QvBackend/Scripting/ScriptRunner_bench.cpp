// Measures how much time scripts take on the audio thread.

#include "QvBackend/Scripting/testing/ScriptRig.h"

#include <benchmark/benchmark.h>

namespace Sampler
{
namespace
{

/// Sends 64 note-ons in one block to 16 instruments, each on its own channel. Measures how long it takes to process the
/// notes, without the rendering.
void scriptedNotes(benchmark::State& state, const char* script)
{
    test::ScriptRig rig;
    for (int index = 0; index < 16; ++index)
        rig.add("instrument" + std::to_string(index), script);
    rig.waitForPreloads();
    juce::MidiBuffer noteOns;
    for (int note = 0; note < 64; ++note)
        noteOns.addEvent(juce::MidiMessage::noteOn(1 + note % 16, 60 + note / 16, 1.0f), note * 8);

    for (auto _ : state)
    {
        {
            const ScopedAsyncTriggering audioThread;
            rig.model.getRenderer().processMIDI(noteOns);
        }
        state.PauseTiming();
        rig.render(1);
        rig.model.getRenderer().panic();
        rig.render(test::TestInstance::sampleRate / 20);
        state.ResumeTiming();
    }
}
BENCHMARK_CAPTURE(scriptedNotes, defaultScript, QvSamplerModel::DEFAULT_PERFORMANCE_SCRIPT)
    ->Iterations(100)
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(scriptedNotes, noteSection,
                  "#ON_NOTE Model.setGlobal('last', Model.getNoteOnNumber(Model.getOwnerInstrumentIdx())); #END_ON")
    ->Iterations(100)
    ->Unit(benchmark::kMicrosecond);

/// Runs for ten seconds. Every 20 ms, the message thread runs a script, and adds or removes an instrument.
void longestBlockAmongBusyScripts(benchmark::State& state)
{
    test::BusyScripts rig;
    const test::PlayingThread player(rig.model.getRenderer());
    for (auto _ : state)
    {
        rig.step();
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    state.counters["longestBlockMs"] = player.longestBlockMilliseconds.load();
    state.counters["blocks"] = player.blockCount.load();
}
BENCHMARK(longestBlockAmongBusyScripts)->Iterations(500)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Sampler
