#include "QvSamplerAudioProcessor.h"

#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "testing/ToneProcessor.h"

#include <benchmark/benchmark.h>

#include <sys/resource.h>

/// When a host scans its plug-ins, it creates and deletes an instance of each one.
static void MakeAndDeleteAProcessor(benchmark::State& state)
{
    const juce::ScopedJuceInitialiser_GUI juce;
    for (auto _ : state)
        Sampler::QvSamplerAudioProcessor().prepareToPlay(48000, 512);

    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    state.counters["peak_MiB"] = usage.ru_maxrss / 1024.0;
}
BENCHMARK(MakeAndDeleteAProcessor)->Unit(benchmark::kMillisecond)->UseRealTime();

/// Sends two note-offs for each key on each channel, like the "panic" function of a host. No instrument is loaded.
static void ABlockOf4096Events(benchmark::State& state)
{
    const juce::ScopedJuceInitialiser_GUI juce;
    Sampler::QvSamplerAudioProcessor processor;
    processor.getSamplerModel().getRenderer().latencyBufferCount.set(0);
    processor.prepareToPlay(48000, 512);
    juce::MidiBuffer panic, midi;
    for (int index = 0; index < 4096; ++index)
        panic.addEvent(juce::MidiMessage::noteOff(1 + index / 128 % 16, index % 128), 0);

    juce::AudioBuffer<float> block(32, 512);
    for (auto _ : state)
        processor.processBlock(block, midi = panic);
}
BENCHMARK(ABlockOf4096Events)->Unit(benchmark::kMicrosecond);

/// Renders 4096 frames with 48 voices. The renderer is prepared for 512 frames, but the host uses blocks of the given
/// length.
static void FramesInHostBlocksOf(benchmark::State& state)
{
    const juce::ScopedJuceInitialiser_GUI juce;
    test::ToneInstruments tones;
    Sampler::QvSamplerAudioProcessor processor;
    test::addTone(processor, tones);
    processor.prepareToPlay(48000, 512);
    juce::MidiBuffer midi;
    for (int key = 36; key < 84; ++key)
        midi.addEvent(juce::MidiMessage::noteOn(1, key, 0.5f), 0);

    juce::AudioBuffer<float> block(32, static_cast<int>(state.range(0)));
    for (auto _ : state)
        for (int frames = 0; frames < 4096; frames += block.getNumSamples())
            processor.processBlock(block, midi);
    state.counters["voices"] = processor.getSamplerModel().getRenderer().getActiveVoiceCount();
}
BENCHMARK(FramesInHostBlocksOf)->Arg(512)->Arg(4096)->Unit(benchmark::kMicrosecond)->UseRealTime();
