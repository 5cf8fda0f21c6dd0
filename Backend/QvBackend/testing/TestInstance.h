// For tests: an instance of the player without a host.

#pragma once

#include "Backend/Console/testing/ReportRecorder.h"
#include "QvBackend/Sampler/QvSamplerModel.h"

#include <juce_audio_basics/juce_audio_basics.h>
#include <juce_data_structures/juce_data_structures.h>

namespace test
{

/// The samples of each of the host's 32 channels.
using Outputs = std::vector<std::vector<float>>;

/// A sampler model whose renderer is prepared as a host would. It renders offline and on the caller's thread, so what
/// comes out doesn't depend on the machine's speed. The thread that makes it is the message thread.
class TestInstance
{
    const juce::ScopedJuceInitialiser_GUI juceInitialiser;
    /// What the model's last threads have handed to the message thread would else run in the next test.
    const struct LastWork
    {
        ~LastWork();
    } lastWork;

public:
    static constexpr int sampleRate = 48000;
    static constexpr int blockFrames = 512;

    /// A plug-in follows the host's tempo from the start; the stand-alone application doesn't.
    explicit TestInstance(bool standalone = true);

    // These wait for the next block.
    void send(const juce::MidiMessage& message, int frame = 0) { pendingMidi.addEvent(message, frame); }
    void noteOn(int key = 60, int channel = 1, int velocity = 127);
    void noteOff(int key = 60, int channel = 1);

    /// Renders whole blocks until there are at least so many frames. Between blocks it does the work that they have
    /// handed to the message thread.
    Outputs render(std::size_t frames);

    /// Plays a note for a fifth of a second, and ends every voice afterwards.
    Outputs play(int key = 60, int channel = 1);

    /// False when some instrument is still loading after a generous time.
    bool waitForPreloads();

    const ReportRecorder reports;
    juce::UndoManager undoManager;
    Sampler::QvSamplerModel model;

private:
    juce::MidiBuffer pendingMidi;
};

} // namespace test
