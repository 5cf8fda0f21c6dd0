// The events of the MIDI inputs, on their way into the next audio block.

#pragma once

#include "QvBackend/Processing/Midi/MidiBuffers.h"

namespace Sampler
{

/// Not JUCE's collector: after a dropout or a change of device that one forgets what has arrived, and notes hang.
///
/// Any thread.
class MidiInputQueue
{
public:
    void start(double sampleRate);
    /// Until the next start no key goes down. How the pedals, wheels and controllers stand in the end is kept.
    void stop();

    void add(const juce::MidiMessage& message);

    /// Audio thread. The block ends now: the events keep their distance to its end, and older ones begin it.
    void drainInto(juce::MidiBuffer& block, int frameCount);

private:
    void removeReplaced(const juce::MidiMessage& newer);
    int getFramesSinceLastBlock() const;

    juce::CriticalSection lock;
    /// 0 while no device plays.
    double framesPerMillisecond = 0;
    double lastBlockTime = 0;
    /// Stamped with the frames since the last block.
    ReservedMidiBuffer events;
};

} // namespace Sampler
