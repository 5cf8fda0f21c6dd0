// For tests: a renderer without instruments, and functions that send events to it and return its output.

#pragma once

#include "ExtendedEngine.h"
#include "QvBackend/Processing/Midi/testing/MidiBytes.h"
#include "QvBackend/Processing/Rendering/AudioQueue.h"
#include "QvBackend/Processing/Rendering/RendererModel.h"
#include "support/Files.h"
#include "support/Tones.h"

#include <juce_data_structures/juce_data_structures.h>

namespace test
{

/// BareRenderer needs these objects before its RendererModel is created. So they are in a base class.
struct RendererDependencies
{
    const TempDir folder;
    juce::UndoManager instanceUndoManager;
    Sampler::ExtendedEngine instanceEngine;
};

/// Sends all notes directly to its patches. It renders offline, so that its output doesn't depend on the speed of the
/// disk.
class BareRenderer : private RendererDependencies, public Sampler::RendererModel
{
public:
    static constexpr int rate = 48000;
    /// `clickKey` plays a click of four frames. `toneKey` plays a looped tone of 480 Hz, which ends a few milliseconds
    /// after its note-off.
    static constexpr int clickKey = 60, toneKey = 62;

    explicit BareRenderer(bool standalone = false) : RendererModel(instanceUndoManager, instanceEngine, standalone)
    {
        initialization(44100);
        setNonRealtime(true);
        writeWave(folder / "click.wav", {std::vector(4, 0.5f), 1, rate});
        writeWave(folder / "tone.wav", sine({.frequency = 480.0, .seconds = 0.1, .sampleRate = rate}));
        addPatch("<region> key=60 sample=click.wav loop_mode=one_shot\n"
                 "<region> key=62 sample=tone.wav loop_mode=loop_continuous\n");
    }
    ~BareRenderer() override { shutDown(); }

    /// Loads an SFZ patch with this text, and returns its index.
    std::uint32_t addPatch(const std::string& text)
    {
        writeFile(folder / "patch.sfz", text);
        return instanceEngine.sfzPlayerGeneratorSetPatch(Sampler::Engine::sfzPlayerName, folder / "patch.sfz", 2, 0, 0);
    }

    void prepare(std::uint32_t latencyBuffers, int blockFrames = 512)
    {
        latencyBufferCount.set(latencyBuffers);
        prepareToPlay(rate, blockFrames);
    }

    /// Renders one block, and returns its first channel.
    std::vector<float> block(int frames = 512, const MidiEvents& events = {})
    {
        hostBuffer.setSize(Sampler::outputChannelCount, frames, false, false, true);
        const Sampler::AudioSpan output = Sampler::spanOf(hostBuffer);
        // Fill the output with a loud value, so that tests notice if the renderer leaves out a frame.
        std::ranges::fill(output.getChannel(0), 9.0f);
        juce::MidiBuffer midi = bufferOf(events);
        processBlock(output, midi, {});
        return {output.getChannel(0).begin(), output.getChannel(0).end()};
    }

    /// Renders several blocks, and returns their first channel. The events are sent with the first block.
    std::vector<float> blocks(int count, const MidiEvents& events = {}, int frames = 512)
    {
        std::vector<float> all;
        for (int index = 0; index < count; ++index)
            std::ranges::copy(block(frames, index == 0 ? events : MidiEvents()), std::back_inserter(all));
        return all;
    }

    using RendererModel::wakeUp;

    /// Called on the thread that renders, before the events are sent to the engine. Set this only while that thread is
    /// idle.
    std::function<void(const juce::MidiBuffer&)> onMidi;
    /// Called for each block when the renderer receives the host's tempo. This happens before `onMidi` is called.
    std::function<void()> onTempo;
    juce::AudioBuffer<float> hostBuffer;

private:
    void processBlockMIDI(const juce::MidiBuffer& midi) override
    {
        if (onMidi)
            onMidi(midi);
        for (const auto event : midi)
            instanceEngine.sfzPlayerGeneratorSendMIDIChannelEvent(Sampler::Engine::sfzPlayerName,
                                                                  static_cast<std::uint16_t>(event.samplePosition), 0,
                                                                  1, event.data[0] >> 4, event.data[1], event.data[2]);
    }
    bool mustRender(const Sampler::PlaybackInfo&) const override { return false; }
    void processTempo(const Sampler::PlaybackInfo&, bool) override
    {
        if (onTempo)
            onTempo();
    }
    void processNextGeneratedMidiBuffer(juce::MidiBuffer&, int, int) override {}
    void versionSpecificInitialization() override {}
    void versionSpecificPostProcessing() override {}
};

inline MidiEvent clickAt(int position)
{
    return {position, {0x90, BareRenderer::clickKey, 127}};
}

inline MidiEvent toneOnAt(int position)
{
    return {position, {0x90, BareRenderer::toneKey, 127}};
}

inline MidiEvent toneOffAt(int position)
{
    return {position, {0x80, BareRenderer::toneKey, 0}};
}

} // namespace test
