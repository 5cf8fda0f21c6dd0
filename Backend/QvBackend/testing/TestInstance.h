// For tests: a player that runs without a host.

#pragma once

#include "Backend/Console/testing/ReportRecorder.h"
#include "QvBackend/Sampler/QvSamplerModel.h"

#include <juce_audio_basics/juce_audio_basics.h>
#include <juce_data_structures/juce_data_structures.h>

namespace test
{

/// One list of samples for each of the 32 output channels.
using Outputs = std::vector<std::vector<float>>;

/// Prepares the player like a host. Renders offline and on the calling thread, so the output doesn't depend on the
/// speed of the computer. The thread that creates this object becomes the message thread.
class TestInstance
{
    const juce::ScopedJuceInitialiser_GUI juceInitialiser;
    /// Runs the work that is still queued for the message thread after the player was destroyed. Otherwise, this work
    /// would run in the next test.
    const struct LastWork
    {
        ~LastWork();
    } lastWork;

public:
    static constexpr int sampleRate = 48000;
    static constexpr int blockFrames = 512;

    /// With `standalone` set to false, the player uses the host's tempo from the start, like a plug-in.
    explicit TestInstance(bool standalone = true);

    // These functions queue MIDI messages, which are played in the next block that is rendered.
    void send(const juce::MidiMessage& message, int frame = 0) { pendingMidi.addEvent(message, frame); }
    void noteOn(int key = 60, int channel = 1, int velocity = 127);
    void noteOff(int key = 60, int channel = 1);

    /// Renders at least this many frames, in whole blocks. After each block, runs the work that is queued for the
    /// message thread.
    Outputs render(std::size_t frames);

    /// Plays a note for a fifth of a second, returns this part of the output, and ends all voices.
    Outputs play(int key = 60, int channel = 1);

    /// Waits until all instruments are loaded. Returns false if one of them is still loading after a long time.
    bool waitForPreloads();

    const ReportRecorder reports;
    juce::UndoManager undoManager;
    Sampler::QvSamplerModel model;

private:
    juce::MidiBuffer pendingMidi;
};

} // namespace test
