// The MIDI that scripts and the chord arranger make, on its way into the next block.

#pragma once

#include "QvBackend/Processing/Midi/MidiBuffers.h"

namespace Sampler
{

/// Any thread may inject. Time stamps only order and space the events.
class GeneratedMidiQueue
{
public:
    /// Queues the events with a time stamp of 0 or more, behind everything that waits already.
    void inject(const juce::MidiBuffer& midi);

    /// Audio thread. Spreads all that waits over `count` samples of the block.
    void drainInto(juce::MidiBuffer& block, int start, int count);

private:
    juce::CriticalSection lock;
    ReservedMidiBuffer events;
};

} // namespace Sampler
