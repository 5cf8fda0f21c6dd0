// The MIDI that scripts and the chord arranger make, on its way into the next block.

#pragma once

#include "QvBackend/Processing/Midi/MidiBuffers.h"
#include "QvBackend/Processing/Midi/NoteSenders.h"

#include <cstdint>

namespace Sampler
{

/// Any thread may inject. Time stamps only order and space the events.
class GeneratedMidiQueue
{
public:
    /// Queues the events with a time stamp of 0 or more, behind everything that waits already.
    void inject(const juce::MidiBuffer& midi, const NoteSenders& senders = {});

    /// Audio thread. Spreads all that waits over `count` samples of the block.
    void drainInto(juce::MidiBuffer& block, int start, int count);

private:
    juce::CriticalSection lock;
    ReservedMidiBuffer events;
    /// Behind the last event, which would take long to find among many.
    std::int64_t endTime = 0;
};

} // namespace Sampler
