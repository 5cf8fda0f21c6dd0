// Collects the events of all MIDI inputs until the next audio block begins.

#pragma once

#include "QvBackend/Processing/Midi/MidiBuffers.h"

namespace Sampler
{

/// Thread-safe. JUCE has a similar class, juce::MidiMessageCollector. But it drops all waiting events after a dropout
/// or when the audio device changes, so notes could hang.
class MidiInputQueue
{
public:
    void start(double sampleRate);
    /// Ignores new notes until start() is called again. Note-offs are still collected, and so are the last positions of
    /// all pedals, wheels and controllers.
    void stop();

    void add(const juce::MidiMessage& message);

    /// Called on the audio thread. Moves all events into the next block. The end of the block stands for the present:
    /// an event that came in 100 frames ago is placed 100 frames before the end. Events that are older than the block
    /// are placed at its beginning.
    void drainInto(juce::MidiBuffer& block, int frameCount);

private:
    void removeReplaced(const juce::MidiMessage& newer);
    int getFramesSinceLastBlock() const;

    juce::CriticalSection lock;
    /// 0 if no audio device is playing.
    double framesPerMillisecond = 0;
    double lastBlockTime = 0;
    /// The time stamp of each event is the number of frames since the last block.
    ReservedMidiBuffer events;
};

} // namespace Sampler
